import { expect, it } from 'vitest'
import type { CalEvent } from '@/both/contract/calEvents'
import type { Program } from '@/both/contract/programs'
import type { WorkoutCopy } from '@/both/contract/workouts'
import { eventOf, type PlannedTask } from './taskEvents'

const workout = { name: 'Piernas' } as WorkoutCopy
const run = { activity: 'Running', cardioText: '5 km' }
const voice = { type: 'audio', id: 'voice', duration: '00:05' } as const
const video = {
  videoSessionId: 'yoga',
  url: 'https://youtu.be/ultWZbUMPL8',
  description: 'Suave',
  notes: 'Descalza',
}
const program = { nextProgram: { nextProgramId: 'running' } } as Program

it.each<[PlannedTask['type'], task: object, content: Partial<CalEvent>]>([
  ['workout', { workout }, { workout }],
  ['cardio', run, run],
  ['programMsg', { msgText: 'Hola', time: '9' }, { msgText: 'Hola' }],
  ['programMsg', { content: voice, time: '9' }, { content: voice }],
  ['programForm', { formId: 'habits', time: '12' }, { formId: 'habits' }],
  ['videoSession', { video: { title: 'Yoga', ...video } }, video],
  ['nextProgramStart', { cardioText: 'Correr' }, { cardioText: 'Correr', nextProgramId: 'running' }],
  ['archiveClient', { days: '3' }, { days: '3' }],
])('puts the whole content of a task on the calendar: %s %o', (type, task, content) => {
  const event = eventOf({ type, title: 'Hoy', ...task } as PlannedTask, program)
  expect(event).toEqual({ type, title: 'Hoy', ...content })
})
