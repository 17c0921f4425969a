import type { LiveSession } from '@/both/contract/liveSessions'

/** Counts the participants who attended, without canceled bookings. */
export const attendanceOf = ({ participants = [], participantsLog = [] }: LiveSession) => {
  const attended = participantsLog.filter(
    ({ clientId, canceled, assistance }) => assistance && !canceled && participants.includes(clientId),
  ).length
  const booked = participants.length
  return { attended, booked, percent: `${booked ? Math.round((attended / booked) * 100) : 0}%` }
}
