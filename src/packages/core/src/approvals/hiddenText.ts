const INVISIBLE =
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what it looks for
  // biome-ignore lint/suspicious/noMisleadingCharacterClass: each code counts by itself
  /[\u0000-\u0008\u000B-\u001F\u007F-\u009F\u00AD\u034F\u061C\u115F\u1160\u17B4\u17B5\u180E\u200B-\u200F\u202A-\u202E\u2060-\u206F\u2800\u3164\uFE00-\uFE0F\uFEFF\uFFA0]/g

/** Shows the characters by which a command could look like another, as their codes. */
export const spelledOut = (text: string): string =>
  text.replace(INVISIBLE, (sign) => `<U+${sign.charCodeAt(0).toString(16).toUpperCase().padStart(4, '0')}>`)

/** Some of these characters join and colour emoji, frame digits, and part the letters of a Persian word. */
const ORDINARY =
  /(\p{Extended_Pictographic}[\uFE0E\uFE0F]?\p{Emoji_Modifier}?(?:\u200D\p{Extended_Pictographic}\uFE0F?\p{Emoji_Modifier}?)*|[\d#*]\uFE0F\u20E3|(?<=\p{Script=Arabic})\u200C(?=\p{Script=Arabic}))/u

/** The same for a question's words, which stay as people write them. */
export const spelledOutWords = (text: string): string =>
  text
    .replaceAll('\r\n', '\n')
    .split(ORDINARY)
    .map((part, at) => (at % 2 ? part : spelledOut(part)))
    .join('')

export const withoutHiding = (text: string): string => text.replace(INVISIBLE, '')
