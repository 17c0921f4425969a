// @vitest-environment happy-dom
import userEvent from '@testing-library/user-event'
import { fireEvent, render, screen } from '@testing-library/vue'
import { expect, it } from 'vitest'
import { defineComponent, h, reactive } from 'vue'
import { useTexts } from '@/i18n/testing'
import { timesFaults } from './timesFaults'
import TimesFields from './TimesFields.vue'

useTexts('es')

it('moves the end time together with the start time, and shows an error for an empty time', async () => {
  const times = reactive({ from: '10:00', until: '11:30' })
  const Form = defineComponent({
    setup: () => () =>
      h(TimesFields, {
        ...times,
        faults: timesFaults(times.from, times.until),
        'onUpdate:from': time => (times.from = time),
        'onUpdate:until': time => (times.until = time),
      }),
  })
  render(Form)
  const start = screen.getByLabelText('Empieza')
  await fireEvent.update(start, '23:00')
  expect(times).toEqual({ from: '23:00', until: '00:30' })

  await userEvent.clear(start)
  expect(times).toEqual({ from: '', until: '00:30' })
  screen.getByText('Escribe la hora.')
})
