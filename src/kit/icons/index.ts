import type { font } from './names.json'

type Font = typeof font
/** The icons of the font, such as "misc-bell". */
export type IconName = { [Group in keyof Font]: `${Group}-${keyof Font[Group] & string}` }[keyof Font]
