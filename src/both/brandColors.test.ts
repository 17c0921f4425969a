import { describe, expect, it } from 'vitest'
import { brandVariables, contrast } from './brandColors'

const CHOSEN = {
  teal: '#0f766e',
  yellow: '#ffeb3b',
  'near white': '#fdfdfd',
  black: '#000',
  'mid grey': '#808080',
  'between white and dark text': '#7c7c7c',
  'mid red': 'rgb(226, 72, 61)',
}

describe('brandVariables', () => {
  it.each(Object.entries(CHOSEN))('keeps every text readable with %s', (_name, background) => {
    const colors = brandVariables(background)
    expect(contrast(colors['--on-brand']!, colors['--brand']!)).toBeGreaterThanOrEqual(4.5)
    expect(contrast(colors['--on-brand']!, colors['--brand-hover']!)).toBeGreaterThanOrEqual(4.5)
    expect(contrast(colors['--brand-ink']!, '#f0f3f6')).toBeGreaterThanOrEqual(4.5)
  })

  it('takes the chosen text colour only where it can be read', () => {
    expect(brandVariables('#123456', '#ffee00')['--on-brand']).toBe('#ffee00')
    expect(brandVariables('#ffeb3b', '#ffffff')['--on-brand']).toBe('#18212d')
  })

  it('leaves the colours of the style sheet when none is given', () => {
    expect(brandVariables(undefined)).toEqual({})
    expect(brandVariables('url(x)')).toEqual({})
  })
})
