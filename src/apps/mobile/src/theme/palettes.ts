/**
 * Holds the app's colours as plain data: three skins, each in a light and a dark scheme. `themeOf`
 * looks a palette up by skin and scheme and adds the tokens to it. The colours of block categories
 * depend on the scheme alone. A new skin needs its palettes here, which the compiler demands, and
 * an entry in `SKINS` of appearance.ts, which it does not: without that, a remembered choice of
 * the skin falls back to the initial one.
 */
export type Skin = 'zen' | 'vice' | 'frost'
/**
 * The mode "system" is not among these and has to be resolved to one of them before a palette can
 * be looked up.
 */
export type Scheme = 'light' | 'dark'

/**
 * Each name needs a colour in both schemes of `CATEGORIES`; a forgotten one is a compile error.
 */
export type BlockCategory =
  'logic' | 'ai' | 'data' | 'integration' | 'io' | 'docs' | 'test' | 'generic' | 'canvas'

/** The colours of one skin in one scheme, each "#" and six digits or "rgba(r, g, b, a)". */
export interface Palette {
  /** The page background and two raised levels of it. */
  readonly bg: string
  /**
   * In a light scheme each level is darker than the one before, in a dark scheme lighter: zen goes
   * from #f3f4f7 to #ebeef2, and from #0f1216 to #181c21.
   */
  readonly bg1: string
  readonly bg2: string
  /** Translucent fills of fields, rows, cards and sheets. */
  readonly surface: string
  /**
   * Opacity 0.98 in every palette, against 0.88 for `surface`. `buildTheme` lays it over `bg` to
   * get `chrome`, so both must stay in a form that `flatten` can read; otherwise `chrome` would be
   * this translucent colour, unchanged.
   */
  readonly surfaceStrong: string
  readonly border: string
  /**
   * Opaque, whereas `border` is translucent and takes on some of what lies under it.
   */
  readonly borderStrong: string
  readonly hairline: string
  /** Text, from strongest to faintest. */
  readonly ink: string
  readonly ink1: string
  readonly ink2: string
  readonly ink3: string
  /**
   * The same as `accent` in frost, a colour of its own in zen and vice.
   */
  readonly primary: string
  readonly accent: string
  /** What stands on the accent. */
  readonly accentInk: string
  /** Accent-coloured text on the background. */
  readonly accentText: string
  /**
   * The channels of `accent` at a low opacity: #f3ba25 is 243, 186, 37, hence rgba(243, 186, 37,
   * 0.18). Nothing derives the one from the other, so a new accent needs its glow rewritten by
   * hand.
   */
  readonly accentGlow: string
  readonly cyber: string
  /**
   * Tied to `cyber` in the same way: #006666 and rgba(0, 102, 102, 0.22).
   */
  readonly cyberGlow: string
  readonly pos: string
  readonly warn: string
  readonly neg: string
  readonly cellLine: string
  /**
   * About half opaque, where `cellLine` has roughly a third.
   */
  readonly cellLineStrong: string
  /** The background of canvas screens. */
  readonly canvas: string
  /**
   * `cat.canvas` is the colour of a block category; the `canvas` above is a background.
   */
  readonly cat: Readonly<Record<BlockCategory, string>>
}

/**
 * One object per scheme, shared by the three skins, so a change here shows in all of them.
 */
const CATEGORIES: Record<Scheme, Palette['cat']> = {
  light: {
    logic: '#008889',
    ai: '#8451c9',
    data: '#008238',
    integration: '#3e6dc8',
    io: '#a34f9e',
    docs: '#596475',
    test: '#ad620c',
    generic: '#626975',
    canvas: '#555d9b',
  },
  dark: {
    logic: '#2ad7d7',
    ai: '#c89eff',
    data: '#75df8f',
    integration: '#83b0ff',
    io: '#f09be8',
    docs: '#9da5b1',
    test: '#ffb657',
    generic: '#979fab',
    canvas: '#a8b3ff',
  },
}

/**
 * Each palette must be an object of its own, since `themeOf` keeps the built themes by palette: if
 * two skins shared one, the second to be asked for would get the first one's theme, with the wrong
 * `skin` in it. `canvas` has one value for all light palettes and one for all dark ones, so change
 * it in three places at once.
 */
export const colors: Readonly<Record<Skin, Readonly<Record<Scheme, Palette>>>> = {
  zen: {
    light: {
      bg: '#f3f4f7',
      bg1: '#ebeef2',
      bg2: '#e3e6ec',
      surface: 'rgba(255, 255, 255, 0.88)',
      surfaceStrong: 'rgba(255, 255, 255, 0.98)',
      border: 'rgba(193, 196, 202, 0.8)',
      borderStrong: '#a0a5ac',
      hairline: '#cfd1d5',
      ink: '#191d25',
      ink1: '#34383f',
      ink2: '#54585f',
      ink3: '#62666d',
      primary: '#ecae30',
      accent: '#f3ba25',
      accentInk: '#4c2a00',
      accentText: '#7f4900',
      accentGlow: 'rgba(243, 186, 37, 0.18)',
      cyber: '#006666',
      cyberGlow: 'rgba(0, 102, 102, 0.22)',
      pos: '#2f6633',
      warn: '#7e4f04',
      neg: '#de4e4b',
      cellLine: 'rgba(185, 183, 176, 0.3)',
      cellLineStrong: 'rgba(167, 165, 156, 0.5)',
      canvas: '#e8e7de',
      cat: CATEGORIES.light,
    },
    dark: {
      bg: '#0f1216',
      bg1: '#181c21',
      bg2: '#20242b',
      surface: 'rgba(32, 36, 43, 0.88)',
      surfaceStrong: 'rgba(36, 41, 49, 0.98)',
      border: 'rgba(81, 86, 93, 0.65)',
      borderStrong: '#5e646d',
      hairline: '#393d44',
      ink: '#f6f5f1',
      ink1: '#d2d1cb',
      ink2: '#b3b1aa',
      ink3: '#9499a0',
      primary: '#eab444',
      accent: '#f7be2b',
      accentInk: '#3b2300',
      accentText: '#f9c647',
      accentGlow: 'rgba(247, 190, 43, 0.22)',
      cyber: '#00d6d7',
      cyberGlow: 'rgba(0, 214, 215, 0.28)',
      pos: '#7acf7e',
      warn: '#f3b94c',
      neg: '#fa6863',
      cellLine: 'rgba(81, 86, 93, 0.3)',
      cellLineStrong: 'rgba(100, 105, 114, 0.48)',
      canvas: '#171c24',
      cat: CATEGORIES.dark,
    },
  },
  vice: {
    light: {
      bg: '#fcf2f9',
      bg1: '#f6e9f4',
      bg2: '#eedeed',
      surface: 'rgba(255, 254, 255, 0.88)',
      surfaceStrong: 'rgba(255, 254, 255, 0.98)',
      border: 'rgba(215, 190, 212, 0.7)',
      borderStrong: '#bf9fbc',
      hairline: '#e1cedd',
      ink: '#27142b',
      ink1: '#4a344d',
      ink2: '#7b627c',
      ink3: '#a08a9f',
      primary: '#eb5ca4',
      accent: '#f263ab',
      accentInk: '#47082d',
      accentText: '#ba2c7a',
      accentGlow: 'rgba(242, 99, 171, 0.2)',
      cyber: '#00a7be',
      cyberGlow: 'rgba(0, 167, 190, 0.22)',
      pos: '#00a677',
      warn: '#ee8b3e',
      neg: '#dd3858',
      cellLine: 'rgba(188, 161, 185, 0.34)',
      cellLineStrong: 'rgba(172, 141, 170, 0.52)',
      canvas: '#e8e7de',
      cat: CATEGORIES.light,
    },
    dark: {
      bg: '#110a1a',
      bg1: '#180f23',
      bg2: '#21162d',
      surface: 'rgba(37, 25, 48, 0.88)',
      surfaceStrong: 'rgba(43, 30, 55, 0.98)',
      border: 'rgba(91, 66, 98, 0.5)',
      borderStrong: '#7c5b81',
      hairline: '#36273f',
      ink: '#faf3f7',
      ink1: '#decfd9',
      ink2: '#a690a4',
      ink3: '#79637d',
      primary: '#f467b2',
      accent: '#fb6db8',
      accentInk: '#360120',
      accentText: '#ffa0d7',
      accentGlow: 'rgba(251, 109, 184, 0.26)',
      cyber: '#00d8e1',
      cyberGlow: 'rgba(0, 216, 225, 0.3)',
      pos: '#56d298',
      warn: '#ffa659',
      neg: '#fa5570',
      cellLine: 'rgba(122, 93, 128, 0.3)',
      cellLineStrong: 'rgba(143, 107, 149, 0.48)',
      canvas: '#171c24',
      cat: CATEGORIES.dark,
    },
  },
  frost: {
    light: {
      bg: '#f7fafe',
      bg1: '#f0f4f9',
      bg2: '#e6ecf2',
      surface: 'rgba(255, 255, 255, 0.88)',
      surfaceStrong: 'rgba(255, 255, 255, 0.98)',
      border: 'rgba(200, 206, 213, 0.7)',
      borderStrong: '#b0b8c1',
      hairline: '#d3d8de',
      ink: '#10171f',
      ink1: '#313942',
      ink2: '#616a74',
      ink3: '#8a939d',
      primary: '#5aaac9',
      accent: '#5aaac9',
      accentInk: '#042c43',
      accentText: '#00688e',
      accentGlow: 'rgba(90, 170, 201, 0.18)',
      cyber: '#43a6c3',
      cyberGlow: 'rgba(67, 166, 195, 0.22)',
      pos: '#44b782',
      warn: '#e8aa4e',
      neg: '#de4e4b',
      cellLine: 'rgba(177, 184, 192, 0.3)',
      cellLineStrong: 'rgba(156, 166, 176, 0.5)',
      canvas: '#e8e7de',
      cat: CATEGORIES.light,
    },
    dark: {
      bg: '#111b28',
      bg1: '#172231',
      bg2: '#1e2a3a',
      surface: 'rgba(35, 47, 62, 0.88)',
      surfaceStrong: 'rgba(39, 52, 69, 0.98)',
      border: 'rgba(69, 87, 106, 0.5)',
      borderStrong: '#5e748b',
      hairline: '#313e4e',
      ink: '#f0f6fa',
      ink1: '#cdd6db',
      ink2: '#8f9aa2',
      ink3: '#616e79',
      primary: '#9ddcf1',
      accent: '#9ddcf1',
      accentInk: '#072135',
      accentText: '#ace1f3',
      accentGlow: 'rgba(157, 220, 241, 0.22)',
      cyber: '#c1e6ed',
      cyberGlow: 'rgba(193, 230, 237, 0.28)',
      pos: '#56d298',
      warn: '#f2b95a',
      neg: '#fa6863',
      cellLine: 'rgba(92, 117, 139, 0.3)',
      cellLineStrong: 'rgba(104, 132, 157, 0.48)',
      canvas: '#171c24',
      cat: CATEGORIES.dark,
    },
  },
}
