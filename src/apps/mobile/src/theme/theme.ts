/** The one place from which other parts of the product take the theme. */
export { FONT_ASSETS, fonts, useLoadFonts } from './fonts'
export { isChromePath, setPageChrome, usePageChrome } from './pageChrome'
export { colors } from './palettes'
export { ThemeProvider } from './ThemeProvider'
export { motion, radii, spacing, typography } from './tokens'
export { useTheme, useThemeControls } from './useTheme'
