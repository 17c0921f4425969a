// @vitest-environment happy-dom
import userEvent from '@testing-library/user-event'
import { cleanup, render, screen } from '@testing-library/vue'
import { afterEach, beforeAll, expect, it } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { isSame } from '@/both/edits'
import { Refused } from '@/core/connection/errors'
import { useTexts } from '@/i18n/testing'
import { NumberField, SelectField, TextField, useForm } from '.'

const weekOf = (title: string) => {
  const dayTasks = [{ id: title, type: 'cardio', title }]
  return Array.from({ length: 7 }, (_, at) => ({ dayNumber: at + 1, dayTasks: at ? [] : dayTasks }))
}
const squat = { type: 'simple', exerciseId: 'squat', name_provisional: 'Sentadilla', sets: 3, target: '10' }
const superset = (exerciseId: string, members: Record<string, string>, rounds = 3) => ({
  type: 'superset',
  exerciseId,
  rounds,
  supersetExercises: Object.entries(members).map(([supersetExerciseId, supersetName_provisional]) => ({
    supersetExerciseId,
    supersetName_provisional,
    supersetTarget: '10',
  })),
})
const joined = superset('superset1', { squat_0: 'Sentadilla' })
const [press, row] = [
  { ...squat, exerciseId: 'press', name_provisional: 'Press' },
  { ...squat, exerciseId: 'row', name_provisional: 'Remo' },
]
const START_OF_SUPERSET = superset('superset0', { curl: 'Curl', plank: 'Plancha' })

const START = {
  text: '',
  minutes: 60,
  attendees: 'count',
  colour: '',
  week: [{ position: 1, slots: [{ start: '09:00' }] }],
  exercises: [squat, press, row, START_OF_SUPERSET] as object[],
  program: {
    weeks: [
      { weekNumber: 1, weekDays: weekOf('Correr') },
      { weekNumber: 2, weekDays: weekOf('Nadar') },
    ],
  },
}
type Values = typeof START

const stored = ref(START)
const options = [
  { value: 'count', label: 'Cuántos son' },
  { value: 'all', label: 'Quiénes son' },
  { value: 'none', label: 'Nada' },
]

const LONG = 'a '.repeat(1000).trim()

let edit: (changes: Partial<Values>) => void
const Settings = defineComponent(() => {
  const form = useForm(() => stored.value, {
    about: 'own',
    async change({ start }) {
      if (!isSame(start, stored.value)) throw new Refused('changedMeanwhile', 'Changed meanwhile')
    },
  })
  edit = changes => Object.assign(form.values, changes)
  return () => [
    h(NumberField, { label: 'Minutos antes', modelValue: form.values.minutes, max: 9999 }),
    h(SelectField, { label: 'Los clientes ven', modelValue: form.values.attendees, options }),
    h(TextField, { label: 'Color', modelValue: form.values.colour }),
    h('button', { onClick: form.submit }, 'Guardar'),
  ]
})

beforeAll(() => useTexts('es'))
afterEach(cleanup)

it.each<[what: string, theirs: Partial<Values>, mine: Partial<Values>, question: string[]]>([
  ['a number', { minutes: 90 }, { minutes: 1.5 }, ['Minutos antes', 'Ahora pone: 90', 'Tú has puesto: 1,5']],
  [
    'a choice',
    { attendees: 'all' },
    { attendees: 'none' },
    ['Los clientes ven', 'Ahora pone: Quiénes son', 'Tú has puesto: Nada'],
  ],
  [
    'a text without a label',
    { text: 'Correr' },
    { text: 'Nadar' },
    ['Ahora pone: Correr', 'Tú has puesto: Nadar'],
  ],
  [
    'a long text, shortened to the part that differs',
    { text: `${LONG} Correr ${LONG}` },
    { text: `${LONG} Nadar ${LONG}` },
    [': …a a', 'Correr', 'Nadar', 'a a…'],
  ],
  [
    'a value that is no text',
    { week: [{ position: 1, slots: [{ start: '10:00' }] }] },
    { week: [{ position: 1, slots: [{ start: '11:00' }] }] },
    ['Horario'],
  ],
  [
    'the load of an exercise',
    { exercises: [{ ...squat, target: '12' }] },
    { exercises: [{ ...squat, target: '8' }] },
    ['Objetivo: Sentadilla', 'Ahora pone: 12', 'Tú has puesto: 8'],
  ],
  [
    'an exercise with changed sets that was moved into a superset',
    { exercises: [{ ...squat, sets: 5 }] },
    { exercises: [joined] },
    ['Ejercicio: Sentadilla', 'Ahora pone: Series: 5', 'Tú has puesto: Superserie'],
  ],
  [
    'an exercise in two supersets',
    { exercises: [superset('superset1', { squat_1: 'Sentadilla', press_0: 'Press' }), row] },
    { exercises: [superset('superset2', { squat_1: 'Sentadilla', row_0: 'Remo' }), press] },
    ['Ahora pone: Superserie: Sentadilla, Press', 'Tú has puesto: Superserie: Sentadilla, Remo'],
  ],
  [
    'a deleted exercise',
    { exercises: [press] },
    { exercises: [joined, press] },
    ['Sentadilla', 'La otra persona ha quitado esto, y tú lo has cambiado.'],
  ],
  [
    'a superset that was split into single exercises',
    {
      exercises: [
        { ...squat, exerciseId: 'curl' },
        { ...squat, exerciseId: 'plank' },
      ],
    },
    { exercises: [{ ...START_OF_SUPERSET, rounds: 4 }] },
    ['Superserie: Curl, Plancha', 'La otra persona ha quitado esto'],
  ],
  [
    'a deleted week',
    { program: { weeks: [START.program.weeks[0]!, { weekNumber: 2, weekDays: weekOf('Remar') }] } },
    { program: { weeks: START.program.weeks.slice(0, 1) } },
    ['Semanas del programa'],
  ],
])('names the conflicting changes of both users: %s', async (_what, theirs, mine, question) => {
  stored.value = START
  render(Settings)
  edit(mine)
  stored.value = { ...START, ...theirs }
  await userEvent.click(screen.getByRole('button', { name: 'Guardar' }))
  const asked = await screen.findByRole('alertdialog')
  for (const line of question) expect(asked.textContent).toContain(line)
  expect(asked.textContent.length).toBeLessThan(500)
  await userEvent.click(screen.getByRole('button', { name: 'Guardar lo mío' }))
})
