/*
 * Hands the path to the frame and to the page chrome after each change, and draws nothing itself.
 */
import { usePathname } from 'expo-router'
import { useEffect } from 'react'
import { setCurrentPath } from '../controls/frame/currentPath'
import { isChromePath, setPageChrome } from '../theme/pageChrome'

/** Follows the router's path. */
export function PageSurfaceSync() {
  const path = usePathname()
  useEffect(() => {
    setCurrentPath(path)
    setPageChrome(isChromePath(path))
  }, [path])
  return null
}
