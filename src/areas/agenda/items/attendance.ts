import type { LiveSession } from '@/both/contract/liveSessions'

/** Of those who have a place, how many came. */
export const attendanceOf = ({ participants = [], participantsLog = [] }: LiveSession) => {
  const came = participantsLog.filter(
    ({ clientId, canceled, assistance }) => assistance && !canceled && participants.includes(clientId),
  ).length
  const booked = participants.length
  return { came, booked, percent: `${booked ? Math.round((came / booked) * 100) : 0}%` }
}
