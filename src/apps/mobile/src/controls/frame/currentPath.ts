let current = '/'

/** The path of the screen that is shown, for code that draws nothing. Components call `usePathname`. */
export const currentPath = (): string => current

export function setCurrentPath(path: string): void {
  current = path
}
