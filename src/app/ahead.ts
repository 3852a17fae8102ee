import { askEarly } from '@/api/currentUser'

/** This comes ahead of the app's own code, and asks for what the first screen will wait for. */
if (!location.pathname.startsWith('/user/')) askEarly()

/** Nearly all screens are made of the same parts, but for those that one begins with. */
if (!/^\/(dashboard|my\/.*|user\/.*)?$/.test(location.pathname)) import('@/components/forms/FormPage.vue').catch(() => {})
