import type { font } from './names.json'

type Font = typeof font
/** The name of an icon, such as "misc-bell". Its CSS class is `icon-icon-misc-bell`. */
export type IconName = { [Group in keyof Font]: `${Group}-${keyof Font[Group] & string}` }[keyof Font]
