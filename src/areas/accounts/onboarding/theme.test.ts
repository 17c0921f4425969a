// @vitest-environment happy-dom
import userEvent from '@testing-library/user-event'
import { cleanup, fireEvent, render, screen } from '@testing-library/vue'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { h, reactive } from 'vue'
import { addTexts } from '@/i18n'
import ThemeSelectorComponent from './ThemeSelectorComponent.vue'

const colors = reactive<{ priColor?: string; secColor?: string }>({})
const chosen = () => [colors.priColor, colors.secColor]
const renderSelector = () =>
  render(() =>
    h(ThemeSelectorComponent, {
      ...colors,
      refusesWhite: true,
      'onUpdate:priColor': color => (colors.priColor = color),
      'onUpdate:secColor': color => (colors.secColor = color),
    }),
  )
const input = (label: string, type: 'color' | 'text') =>
  screen.getByLabelText<HTMLInputElement>(label, { selector: `[type=${type}]` })
const change = async (label: string, value: string) => {
  await fireEvent(Object.assign(input(label, 'text'), { value }), new Event('change'))
  return [input(label, 'color').value.toLowerCase(), input(label, 'text').value]
}
const MAIN = 'profileprof.complete.MAINCOLOR'
const TEXT = 'profileprof.complete.TEXTCOLOR'

beforeEach(() => {
  Object.assign(colors, { priColor: undefined, secColor: undefined })
})
afterEach(cleanup)

test('sets preset and custom colors, and replaces invalid ones', async () => {
  addTexts('en', { profileprof: { complete: { FORMAT: '“{{typed}}” is not a color' } } })
  renderSelector()
  expect(chosen()).toEqual([undefined, undefined])
  const radios = screen.getAllByRole('radio')
  await userEvent.click(radios[6]!)
  expect(chosen()).toEqual(['#FF758D', '#003181'])
  await userEvent.click(radios.at(-1)!)
  expect(chosen()).toEqual(['#61cdff', '#ffffff'])

  expect(await change(MAIN, '#0a4')).toEqual(['#00aa44', '#0a4'])
  expect(await change(MAIN, '#FFFFFF')).toEqual(['#61cdff', '#61CDFF'])
  screen.getByText('profileprof.complete.WHITECOLOR')
  await userEvent.click(radios[6]!)
  await userEvent.click(radios.at(-1)!)
  expect(screen.queryByText('profileprof.complete.WHITECOLOR')).toBeNull()
  expect(await change(MAIN, '#fff')).toEqual(['#61cdff', '#61CDFF'])
  screen.getByText('profileprof.complete.WHITECOLOR')
  await change(MAIN, 'rojo')
  screen.getByText('“rojo” is not a color')
  await change(TEXT, 'blanco')
  expect(chosen()).toEqual(['#61CDFF', '#FFFFFF'])
  await change(MAIN, '#123456')
  expect(chosen()).toEqual(['#123456', '#FFFFFF'])
})

test('shows stored custom colors unchanged', () => {
  Object.assign(colors, { priColor: '#7c3aed', secColor: '#fefefe' })
  renderSelector()
  expect(input(MAIN, 'text').value).toBe('#7c3aed')
  expect(input(TEXT, 'text').value).toBe('#fefefe')
  expect(chosen()).toEqual(['#7c3aed', '#fefefe'])
})
