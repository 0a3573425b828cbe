import { router } from 'expo-router'

/** Closes a screen that may also have been opened by a link, with nothing beneath it. */
export const leave = (): void => (router.canGoBack() ? router.back() : router.replace('/machines'))
