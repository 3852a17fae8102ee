/**
 * Types the sprite module's default export as plain SVG text.
 */
declare module 'virtual:icon-sprite' {
  const svg: string
  export default svg
}
