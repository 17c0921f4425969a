/** Pairs of a main color and the color of text on it. */
export const PRESETS: Record<string, readonly [primary: string, secondary: string]> = {
  1: ['#0EC9FF', '#4A4A4A'],
  2: ['#0EFF7B', '#0A2400'],
  3: ['#FF7AD5', '#4A4A4A'],
  4: ['#FF9513', '#4A4A4A'],
  5: ['#FFEA13', '#191919'],
  6: ['#00FFD2', '#4A4A4A'],
  7: ['#FF758D', '#003181'],
  8: ['#F02300', '#2E2222'],
  9: ['#A159FF', '#21004D'],
  10: ['#5671FF', '#003181'],
}
export const CUSTOM = ['#61cdff', '#ffffff'] as const

/** Returns the number of the preset with these colors, or "custom". Returns undefined if no color is chosen. */
export const presetOf = (primary?: string, secondary?: string) => {
  if (!primary) return undefined
  const found = Object.entries(PRESETS).find(
    ([, pair]) => pair[0] === primary && (!secondary || pair[1] === secondary),
  )
  return found?.[0] ?? 'custom'
}

export const isColor = (text: string) => /^#([\da-f]{3}|[\da-f]{6})$/i.test(text)
export const isWhite = (color: string) => /^#(fff){1,2}$/i.test(color)
