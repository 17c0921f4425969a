/**
 * Lets tests set the clock and make calls fail, by requests to `/test/clock` and `/test/refuse`. Only in test mode.
 */
import type { IncomingMessage } from 'node:http'
import { json } from 'node:stream/consumers'
import { z } from 'zod'
import { setNow } from '../time/clock'
import { refuseNextCalls } from '../connection/testRefusals'
import { refuse } from '../rights/refuse'

const clock = z.object({ now: z.iso.datetime({ offset: true }).nullable() })
const refusal = z.object({ method: z.string(), reason: z.string(), times: z.number().default(1) })

const switches: Record<string, (body: unknown) => void> = {
  clock(body) {
    const { now } = clock.parse(body)
    setNow(now === null ? null : new Date(now))
  },
  refuse(body) {
    const { method, reason, times } = refusal.parse(body)
    refuseNextCalls(method, reason, times)
  },
}

export async function runTestSwitch(name: string, request: IncomingMessage) {
  if (!Object.hasOwn(switches, name)) refuse('notFound')
  const body = await json(request).catch(() => undefined)
  try {
    switches[name]!(body)
  } catch (error) {
    refuse('badInput', { reason: String(error) })
  }
}
