// The first screen needs little of the app. These parts come while it shows.

export const loadHome = () => import('./HomeTabs')
export const loadMounted = () => import('./mounted')
