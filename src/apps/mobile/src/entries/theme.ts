/** The one place from which other parts of the product take the theme. */
export { FONT_ASSETS, fonts, useLoadFonts } from '../theme/fonts'
export { isChromePath, setPageChrome, usePageChrome } from '../theme/pageChrome'
export { colors } from '../theme/palettes'
export { ThemeProvider } from '../theme/ThemeProvider'
export { motion, radii, spacing, typography } from '../theme/tokens'
export { useTheme, useThemeControls } from '../theme/useTheme'
