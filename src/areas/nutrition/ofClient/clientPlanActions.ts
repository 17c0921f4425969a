import type { ClientPlan } from '@/both/contract/nutritionPlans'
import { call } from '@/core/connection'
import { Refused } from '@/core/connection/errors'
import { t } from '@/i18n'
import { PartlyDone, series } from '@/kit/actions'
import { askAndDo, Canceled } from '@/kit/messages'
import { reasonOf } from '@/kit/messages/showError'

export const isVisible = ({ userVisibility }: ClientPlan) => userVisibility ?? true

/** Runs `act` for every plan. If `act` fails for some plans, throws an error that names these plans. */
const runForEachPlan = async (plans: readonly ClientPlan[], act: (plan: ClientPlan) => Promise<unknown>) => {
  const failed: string[] = []
  const runForPlan = async (plan: ClientPlan) => {
    try {
      await act(plan)
    } catch (reason) {
      if (!(reason instanceof Canceled)) failed.push(t('kit.form.NAMED', { name: plan.name }))
      throw reason
    }
  }
  try {
    await series(plans.map(plan => () => runForPlan(plan)))
  } catch (reason) {
    if (!(reason instanceof PartlyDone)) throw reason
    const texts = { names: failed.join(', '), reason: reasonOf(reason.cause) }
    throw new Refused('someFailed', t('clients.clientside.nutrition.FAILEDWITH', texts))
  }
}

export const setPlansVisible = (clientId: string, plans: readonly ClientPlan[], visible: boolean) =>
  runForEachPlan(plans, ({ _id }) => call('updateNutPlanVisibility', clientId, _id, visible))

/** Asks for confirmation, then removes the plans from the client, together with their future days in the calendar. */
export const removePlansFromClient = (clientId: string, plans: readonly ClientPlan[]) => {
  const names = plans.map(({ name }) => name).join(', ')
  // If some plans could not be removed, the dialog stays open, and the next attempt removes only these plans.
  let remaining = plans
  const removePlan = async (plan: ClientPlan) => {
    await call('removeNutritionPlanToClient', clientId, plan._id)
    remaining = remaining.filter(other => other !== plan)
  }
  return askAndDo({
    about: plans.length > 1 ? undefined : names,
    text:
      plans.length > 1
        ? t('dashboard.swal.UNASSIGNPLANS', { names })
        : t('dashboard.swal.UNASSIGNPLAN', { name: names }),
    confirmLabel: t('dashboard.swal.CONFIRMUNASSIGN'),
    action: () => runForEachPlan(remaining, removePlan),
    success: { title: t('clients.clientside.nutrition.TAKEN') },
  })
}
