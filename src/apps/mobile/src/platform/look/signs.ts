/** What the app draws beside letters and has in `assets/fonts/Signs.ttf`, whose README tells how to add one. */
export const SIGNS = '＋ʘᆺ﹏ᴗᴥ‿Ⅱ↗↶⌄⌐⌥≖▍■□▣▧▪▰▶▷▸▽▾◉○◌◎●◐◑◒◓◕◠◡◯☎☐☑♥⚠✈✎✓✦⤴∀🎥🎬📎📷'
