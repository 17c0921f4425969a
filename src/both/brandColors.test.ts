import { describe, expect, it } from 'vitest'
import { brandVariables, contrast } from './brandColors'

const CHOSEN = {
  teal: '#0f766e',
  yellow: '#ffeb3b',
  'near white': '#fdfdfd',
  black: '#000',
  'medium gray': '#808080',
  'between white and dark text': '#7c7c7c',
  'medium red': 'rgb(226, 72, 61)',
}

describe('brandVariables', () => {
  it.each(Object.entries(CHOSEN))('keeps every text readable with %s', (_name, background) => {
    const colors = brandVariables(background)
    expect(contrast(colors['--on-brand']!, colors['--brand']!)).toBeGreaterThanOrEqual(4.5)
    expect(contrast(colors['--on-brand']!, colors['--brand-hover']!)).toBeGreaterThanOrEqual(4.5)
    expect(contrast(colors['--brand-ink']!, '#f0f3f6')).toBeGreaterThanOrEqual(4.5)
  })

  it('uses the chosen text color only if it is readable', () => {
    expect(brandVariables('#123456', '#ffee00')['--on-brand']).toBe('#ffee00')
    expect(brandVariables('#ffeb3b', '#ffffff')['--on-brand']).toBe('#18212d')
  })

  it('returns no variables without a valid color', () => {
    expect(brandVariables(undefined)).toEqual({})
    expect(brandVariables('url(x)')).toEqual({})
  })
})
