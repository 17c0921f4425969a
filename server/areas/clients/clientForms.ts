import type { Form } from '@/both/contract/clientRecord'
import { randomId } from '@/both/ids'
import { now } from '../../clock'
import { db } from '../../store/store'

/** The client answers a copy, which later changes of the form leave as it is. */
export const sendForm = (clientId: string, { name, questions }: Form) => {
  const copy = { id: randomId(), name, questions, formCompleted: false, formCompletedDate: now() }
  db.Clients.change(clientId, ({ personalData }) => {
    personalData.forms = [...(personalData.forms ?? []), copy]
  })
}
