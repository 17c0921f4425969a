import { BODY_MEASURES, newestFirst } from '@/both/evolution'
import type { Check, Evolution, PhotoSet } from '@/both/contract/evolution'
import { BODY_WEIGHT } from '@/both/storedWords'
import { recalculateComplianceClient } from '../areas/progress/compliance'
import { storeFile } from '../http/files'
import { db } from '../store/store'
import { CLIENT, clientId, daysFromNow, PROFESSIONAL } from './core'

/** Returns the date of a measurement or photo: midnight in UTC, plus milliseconds, so that all dates are different. */
const recordDate = (daysAgo: number, milliseconds: number) =>
  new Date(daysFromNow(-daysAgo).setUTCHours(0, 0, 0, milliseconds))

const OWN_METRICS = [
  { id: 'sampleMetricFat', name: 'Grasa corporal', unit: '%', start: 31, change: -0.35, goal: '24' },
  { id: 'sampleMetricPulse', name: 'Pulso en reposo', unit: 'ppm', start: 72, change: -0.5, goal: '60' },
  {
    id: 'sampleMetricCooper',
    name: 'Distancia en el test de Cooper sobre la pista de atletismo del barrio',
    unit: 'm',
    start: 1850,
    change: 22,
    goal: '2400',
  },
]

const MEASURES = [96, 36, 112, 31, 31.5, 25, 25.5, 84, 102, 58, 58.5, 37, 37]

/** Returns a client's body measurements on one of `count` dates. Some values are missing, as in real use. */
const checkAt = (at: number, count: number, weight: number): Check => {
  const swing = Math.sin(at * 1.7) * 0.6
  const own = OWN_METRICS.map(({ id, start, change }, metric) => [
    id,
    (at + metric) % 3 && at >= 3 * metric ? String(+(start + change * at + swing).toFixed(1)) : '',
  ])
  const measures = BODY_MEASURES.map((name, place) => [
    name,
    at % 4 ? '' : +(MEASURES[place]! - at * 0.15 + swing).toFixed(1),
  ])
  return {
    ...Object.fromEntries(measures),
    metrics: { [BODY_WEIGHT]: (weight - at * 0.3 + swing).toFixed(1), ...Object.fromEntries(own) },
    date: recordDate((count - 1 - at) * 9 + (at % 3) + 1, (at * 137) % 1000),
  }
}

const latest = (checks: readonly Check[], id: string) =>
  checks.find(({ metrics }) => metrics?.[id])?.metrics?.[id]

function measure(evolution: Evolution, count: number) {
  const [weight] = evolution.metrics!
  const start = Number(weight!.current) + 4
  const days = Array.from({ length: count }, (_, at) => checkAt(at, count, start))
  const checks = newestFirst(days)
  const since = days[0]!.date
  evolution.goalText = 'Mi objetivo es perder peso y correr sin dolor'
  evolution.checks = checks
  evolution.metrics = [
    {
      ...weight!,
      current: latest(checks, BODY_WEIGHT),
      goal: String(start - 9),
      data: [{ t: since, y: String(start) }],
    },
    ...OWN_METRICS.map(({ id, name, unit, goal, start: y }) => ({
      id,
      name,
      unit,
      goal,
      current: latest(checks, id) ?? String(y),
      data: [{ t: since, y: String(y) }],
    })),
  ]
}

/** Writes the body measurements of three clients, who were measured 24 times, twice and once. */
export function writeProgress() {
  for (const [index, count] of [24, 2, 1].entries()) {
    db.Clients.change(clientId(index), ({ evolution }) => measure(evolution!, count))
    recalculateComplianceClient(clientId(index))
  }
}

/** Draws a body in portrait format, like a photo from a phone. */
export const drawBody = (view: 'front' | 'side' | 'back', at: number) => {
  const width = 62 - at * 2
  const waist = view === 'side' ? width * 0.6 : width
  const hair = view === 'back' ? '<circle cx="150" cy="76" r="31" fill="#5b3a21"/>' : ''
  return (
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 300 400" width="300" height="400">' +
    `<path fill="${['#e7e5e4', '#dbeafe', '#fef3c7'][at % 3]}" d="M0 0h300v400H0z"/><g fill="#e0a57c">` +
    `<circle cx="150" cy="76" r="30"/><rect x="${150 - waist}" y="112" width="${2 * waist}" height="130" rx="30"/>` +
    `<rect x="${150 - waist * 0.8}" y="220" width="${waist * 0.7}" height="160" rx="18"/>` +
    `<rect x="${150 + waist * 0.1}" y="220" width="${waist * 0.7}" height="160" rx="18"/></g>` +
    `<rect x="${150 - waist * 0.9}" y="214" width="${waist * 1.8}" height="56" rx="14" fill="#334155"/>${hair}</svg>`
  )
}

/** Adds seven sets of progress photos, enough to scroll through. Some views are missing. */
export async function addProgressPhotos() {
  const meta = { type: 'bodyPhoto', professionalId: PROFESSIONAL, clientId: CLIENT }
  const draw = async (view: 'front' | 'side' | 'back', at: number) => {
    const content = Buffer.from(drawBody(view, at))
    return (await storeFile('Images', `${view}.svg`, content, meta))._id
  }
  const sets = Array.from({ length: 7 }, async (_, at): Promise<PhotoSet> => ({
    front: await draw('front', at),
    side: at % 3 === 1 ? null : await draw('side', at),
    back: at % 3 ? null : await draw('back', at),
    date: recordDate(200 - at * 30, at),
  }))
  const photos = newestFirst(await Promise.all(sets))
  return () => db.Clients.change(CLIENT, ({ evolution }) => Object.assign(evolution!, { photos }))
}
