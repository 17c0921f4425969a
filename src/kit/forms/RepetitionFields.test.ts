// @vitest-environment happy-dom
import userEvent from '@testing-library/user-event'
import { cleanup, render, screen } from '@testing-library/vue'
import { afterEach, expect, it } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import type { Day } from '@/core/helpers/days'
import { NO_REPETITION } from '@/core/helpers/repetition'
import { useTexts } from '@/i18n/testing'
import RepetitionFields from './RepetitionFields.vue'

useTexts('es')
afterEach(cleanup)

it('repeats on the weekday of the item, until the user chooses other weekdays', async () => {
  const rule = ref(NO_REPETITION)
  const Form = defineComponent({
    props: { start: { type: String, required: true } },
    setup: props => () =>
      h(RepetitionFields, {
        start: props.start as Day,
        modelValue: rule.value,
        'onUpdate:modelValue': changed => (rule.value = changed),
      }),
  })
  const { rerender } = render(Form, { props: { start: '2026-12-23' } })
  const chosen = () =>
    screen.getAllByRole('button', { pressed: true }).map(({ textContent }) => textContent?.trim())

  await userEvent.click(screen.getByLabelText('Sí'))
  expect(chosen()).toEqual(['Mié'])
  expect(screen.getByRole('status').textContent).not.toContain('una sola vez')
  await rerender({ start: '2027-01-04' })
  expect(chosen()).toEqual(['Lun'])

  await userEvent.click(screen.getByRole('button', { name: 'Jue' }))
  await rerender({ start: '2027-01-05' })
  expect(chosen()).toEqual(['Lun', 'Jue'])
})

it('marks the field for the end if the repetition has no dates', () => {
  const modelValue = {
    ...NO_REPETITION,
    repeats: true,
    weekDays: [false, true],
    end: 'concreteDay' as const,
    until: '2027-01-03' as Day,
  }
  render(RepetitionFields, { props: { modelValue, start: '2026-12-31' as Day, error: 'No dates' } })
  const field = screen.getByRole('textbox', { name: 'Último día', description: 'No dates' })
  expect(field.getAttribute('aria-invalid')).toBe('true')
})
