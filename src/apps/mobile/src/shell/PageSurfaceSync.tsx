import { usePathname } from 'expo-router'
import { useEffect } from 'react'
import { isChromePath, setPageChrome } from '../theme/pageChrome'

let current = '/'

/** The path of the screen that is shown, for a report of what went wrong on it. */
export const currentPath = (): string => current

/** Follows the router's path. */
export function PageSurfaceSync() {
  const path = usePathname()
  useEffect(() => {
    current = path
    setPageChrome(isChromePath(path))
  }, [path])
  return null
}
