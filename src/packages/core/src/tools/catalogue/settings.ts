/*
 * Declares two chains of tools, one for settings and one for themes. In the first, a search yields
 * the ids and allowed values that a change then needs. In the second, the catalogue shows which
 * names are taken, creation yields a theme id, and publication takes an id from either of them.
 * The order is asked for in the descriptions alone and not by the schemas, so a reworded
 * description must keep that hint.
 */
import { boolean, required, string, stringMap, tool } from '../schema'

export const SETTINGS_FIND = 'settings_find'
export const SETTINGS_FIND_TOOL = tool(
  SETTINGS_FIND,
  `FIND Corvane settings by a free-text query, such as text size, an editor key mode, dark appearance,
    voice or accent. Each hit has the setting's id, its location, its current value and its allowed values
    or range. Changes nothing. Call it before settings_set.`,
  {
    query: required(string('A few words about the setting, in any language.')),
  },
)

export const SETTINGS_SET = 'settings_set'
/**
 * The value is declared as a string whatever the setting holds, so numbers and switches travel as
 * text: a size of 16 is sent as "16", and a switch as "on" rather than true.
 */
export const SETTINGS_SET_TOOL = tool(
  SETTINGS_SET,
  `CHANGE one setting for the person: do it yourself rather than describing where it is. Call
    settings_find first. No consent is asked: the result has the previous and the new value, and the
    person is offered Undo. Settings about secrets, billing or sign-in, and destructive ones, are refused;
    the person must change those by hand.`,
  {
    id: required(string('The id from settings_find, such as "appearance.textSize".')),
    value: required(string('One of the allowed values, a number within the range, or "on" or "off".')),
  },
)

export const THEME_CATALOG = 'theme_catalog'
export const THEME_CATALOG_TOOL = tool(
  THEME_CATALOG,
  `LIST the themes published in the theme store (name, author, number of installs) and the person's own
    theme library. Changes nothing. Call it before theme_create or theme_publish, so that a new theme does
    not reuse a name.`,
  {
    query: string('Filters by name, subtitle or author.'),
  },
)

export const THEME_CREATE = 'theme_create'
/**
 * Both palettes are required, so a call has to cover both modes. Each is an open map, such as {
 * bg: '#101010', ink: '#f0f0f0' }, so a new design-kit token needs no new field here.
 */
export const THEME_CREATE_TOOL = tool(
  THEME_CREATE,
  `CREATE an IDE theme: a name, a subtitle, and colours for design-kit tokens (such as bg, ink, accent,
    accent-ink and c-keyword), separately for the dark and the light mode. Values are plain CSS colours,
    never code; unknown tokens are dropped. ink must be readable on bg, and accent-ink on accent. Check
    the name with theme_catalog first. The person is asked before the theme goes into the library and is
    worn; a refusal is an ordinary result, and nothing is stored.`,
  {
    name: required(string('The name of the theme, at most 40 characters.')),
    tag: string('The subtitle, at most 48 characters.'),
    dark: required(stringMap('Token name to CSS colour, for the dark mode.')),
    light: required(stringMap('Token name to CSS colour, for the light mode.')),
    wear: boolean('Put the theme on at once. Default true.'),
    why: string('One line for the person on the wish that the theme answers.'),
  },
)

export const THEME_PUBLISH = 'theme_publish'
/**
 * The call carries an id and no colours, so the theme has to be in the library first; theme_create
 * is the step that puts it there.
 */
export const THEME_PUBLISH_TOOL = tool(
  THEME_PUBLISH,
  `PUBLISH a theme from the person's library in BokoStore, for other accounts to install. Call
    theme_catalog first. The person is asked; a refusal is an ordinary result, and nothing is published.
    It needs a signed-in account: without one the result says so, and nothing is sent.`,
  {
    id: required(
      string('The id of the theme, from the library part of theme_catalog or the result of theme_create.'),
    ),
    why: string('One line for the person on why.'),
  },
)
