type Rgb = [red: number, green: number, blue: number]

const WHITE: Rgb = [255, 255, 255]
const BLACK: Rgb = [0, 0, 0]
const INK: Rgb = [24, 33, 45]

/** The minimum contrast between small text and its background. */
const MIN_CONTRAST = 4.5
/**
 * The minimum contrast between white and text in the brand color. Higher than `MIN_CONTRAST`, because such text also
 * appears on light gray.
 */
const MIN_CONTRAST_ON_WHITE = 5.2

const parse = (color = ''): Rgb | undefined => {
  const hex = /^#?([\da-f]{3}|[\da-f]{6})([\da-f]{2})?$/i.exec(color.trim())?.[1]
  if (hex) {
    const digits = hex.length === 3 ? hex.replace(/./g, '$&$&') : hex
    return [0, 2, 4].map(at => parseInt(digits.slice(at, at + 2), 16)) as Rgb
  }
  const numbers = /^rgba?\(\s*(\d+)[\s,]+(\d+)[\s,]+(\d+)/i.exec(color.trim())
  return numbers ? (numbers.slice(1).map(part => Math.min(255, Number(part))) as Rgb) : undefined
}

const css = (color: Rgb) => `#${color.map(part => Math.round(part).toString(16).padStart(2, '0')).join('')}`

const luminance = (color: Rgb) => {
  const [red, green, blue] = color.map(part => {
    const share = part / 255
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4
  }) as Rgb
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue
}

const contrastOf = (one: Rgb, other: Rgb) => {
  const lights = [luminance(one), luminance(other)]
  return (Math.max(...lights) + 0.05) / (Math.min(...lights) + 0.05)
}

const mix = (color: Rgb, other: Rgb, share: number) =>
  color.map((part, at) => part + (other[at]! - part) * share) as Rgb

/** Returns the contrast between two colors, from 1 to 21. */
export const contrast = (one: string, other: string) => contrastOf(parse(one) ?? BLACK, parse(other) ?? BLACK)

const readableTextColor = (ground: Rgb, chosen?: Rgb) =>
  [chosen, WHITE, INK].find(color => color && contrastOf(color, ground) >= MIN_CONTRAST) ?? BLACK

const brandAsTextColor = (color: Rgb) => {
  const isGrey = Math.max(...color) - Math.min(...color) < 24
  if (isGrey) return INK
  let darker = color
  while (contrastOf(darker, WHITE) < MIN_CONTRAST_ON_WHITE) darker = mix(darker, BLACK, 0.04)
  return darker
}

const hoverColor = (ground: Rgb, text: Rgb) => {
  const darker = mix(ground, BLACK, 0.12)
  return contrastOf(darker, text) >= MIN_CONTRAST ? darker : mix(ground, WHITE, 0.15)
}

/**
 * Returns the CSS variables for the colors of a business. A text color with too little contrast is replaced. If
 * `background` is no valid color, the result is empty, and the defaults of the style sheet apply.
 */
export const brandVariables = (background?: string, text?: string): Record<string, string> => {
  const brand = parse(background)
  if (!brand) return {}
  const onBrand = readableTextColor(brand, parse(text))
  return {
    '--brand': css(brand),
    '--on-brand': css(onBrand),
    '--brand-hover': css(hoverColor(brand, onBrand)),
    '--brand-ink': css(brandAsTextColor(brand)),
  }
}
