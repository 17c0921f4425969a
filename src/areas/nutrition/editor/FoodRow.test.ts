// @vitest-environment happy-dom
import { render, screen } from '@testing-library/vue'
import { expect, it } from 'vitest'
import { setLanguage } from '@/i18n'
import FoodRow from './FoodRow.vue'

it('shows the measure of a food that has no measures in the language of the user', () => {
  setLanguage('en')
  const food = {
    _id: 'granola',
    name: 'Granola',
    type: 'specific' as const,
    options: { default: [], en: [], es: [{ optionName: 'Puñado', optionValue: 40 }] },
    measure: { name: 'Puñado', value: 40 },
    valuesQuantity: { quantity: '1' },
  }
  render(FoodRow, { props: { modelValue: food } })
  expect(screen.getByLabelText<HTMLSelectElement>(/MEASURE/).value).toBe('Puñado')
})
