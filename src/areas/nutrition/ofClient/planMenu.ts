import type { Client } from '@/both/contract/clients'
import type { ClientPlan } from '@/both/contract/nutritionPlans'
import { fixCapitals } from '@/both/people'
import { Clients } from '@/collections'
import { withSubscription } from '@/core/connection'
import { phoneApp } from '@/core/phoneApp'
import { t } from '@/i18n'
import type { MenuItem } from '@/kit/inputs/MenuButton.vue'
import { askAndDo, confirm } from '@/kit/messages'
import { removeOtherOptions, withChosenOptions, type ChosenOptions, type ShownPlan } from '../amounts'
import { mailPlan, printPlan } from '../print'
import { removePlansFromClient } from './clientPlanActions'

/** Loads the plan with its meals, which are not loaded with the client's other data. */
type LoadPlan = () => Promise<ShownPlan>

const print = async (loadPlan: LoadPlan) => {
  const answer = await confirm({
    icon: 'info',
    harmless: true,
    title: t('clients.clientside.nutrition.INCLUDENERGY'),
    text: t('clients.clientside.nutrition.TEXTENERGY'),
    otherLabel: t('clients.clientside.nutrition.NOPRINT'),
    confirmLabel: t('clients.clientside.nutrition.YESPRINT'),
  })
  if (answer === 'dismissed') return
  const withValues = answer === 'confirmed'
  const plan = await loadPlan()
  await printPlan({ ...plan, meals: removeOtherOptions(plan.meals ?? []) }, { withValues, withRecipes: true })
}

const send = (client: Client, plan: ClientPlan, loadPlan: LoadPlan) => {
  const names = { plan: plan.name, name: fixCapitals(client.personalData.name) }
  return askAndDo({
    icon: 'info',
    harmless: true,
    title: t('kit.message.QUESTION', { action: t('clients.clientside.nutrition.SENDPLAN') }),
    text: t('clients.clientside.nutrition.SENDPLANTEXT', names),
    confirmLabel: t('clients.clientside.information.SEND'),
    action: async () => mailPlan(await loadPlan(), client),
    success: {
      title: t('clients.clientside.nutrition.SEND'),
      text: t('clients.clientside.nutrition.SENTPLAN', names),
    },
  })
}

/** The menu of a client's plan. Printing and mailing use the options that are on the screen. */
export const planMenu = (client: Client, plan: ClientPlan, chosen: () => ChosenOptions): MenuItem[] => {
  const loadPlan = () =>
    withSubscription('mealsOfClient', [client._id], () => {
      const meals = Clients.findOne(client._id)?.nutrition?.meals?.[plan._id] ?? []
      return { ...plan, meals: withChosenOptions(meals, chosen()) }
    })
  return [
    // The phone app cannot print.
    ...(phoneApp.isPresent
      ? []
      : [
          {
            label: t('clients.clientside.nutrition.PRINTPLAN'),
            icon: 'actions-print' as const,
            run: () => print(loadPlan),
          },
        ]),
    {
      label: t('clients.clientside.nutrition.SENDPLAN'),
      icon: 'misc-email',
      run: () => send(client, plan, loadPlan),
    },
    {
      label: t('clients.clientside.nutrition.QUIT'),
      icon: 'actions-bin',
      critical: true,
      run: () => removePlansFromClient(client._id, [plan]),
    },
  ]
}
