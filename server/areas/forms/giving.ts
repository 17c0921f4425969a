import { db } from '../../store/store'
import { now } from '../../time/clock'
import { inLibrary } from '../library'
import { registerGiving } from '../sharing'
import { sendForm } from './givenForms'

const DAY = 24 * 3_600_000

registerGiving('form', {
  give(team, _id) {
    const form = db.Forms.findOne({ _id, ...inLibrary(team, true) })
    return (
      form &&
      (({ client, giftId }) => {
        const isSent = client.personalData.forms?.some(({ id }) => id === giftId)
        if (!isSent) sendForm(client._id, form, giftId)
      })
    )
  },
  /**
   * Whether the client got this form less than a day ago and has not answered it yet. After a day, the form can be sent
   * again.
   */
  has: ({ client, giftId }, formId) =>
    !!client.personalData.forms?.some(
      form =>
        form.formId === formId &&
        form.id !== giftId &&
        !form.formCompleted &&
        now().getTime() - Number(form.formCompletedDate ?? 0) < DAY,
    ),
})
