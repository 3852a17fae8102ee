/*
 * Parses the sprite as XML and moves it into the page.
 */
import sprite from 'virtual:icon-sprite'

const { documentElement } = new DOMParser().parseFromString(sprite, 'image/svg+xml')
document.body.append(document.adoptNode(documentElement))
