// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import type { DayTask } from '@/both/contract/programs'
import { tasksOf, valuesOf } from './dayTasks'

it('keeps the video of an edited session that stores only the address of the video', () => {
  const joinURL = 'https://youtu.be/ultWZbUMPL8'
  const session = {
    title: 'Yoga',
    date: '18:30',
    duration: 30,
    sessionType: 'online',
    source: 'session',
    joinURL,
  }
  const values = valuesOf({ type: 'liveSession', title: 'Yoga', session } as DayTask)
  const [edited] = tasksOf(values)
  expect(edited).toMatchObject({ session: { source: 'session', joinURL } })
  expect(edited).not.toHaveProperty('session.video')
})
