import { checkoutPath } from '@/both/checkoutLink'
import type { Language } from '@/both/contract/core'
import { newClientRecord } from '@/both/newClientRecord'
import { call } from '@/core/connection'
import { business, professional } from '@/core/whoAmI'
import { currentLanguage } from '@/i18n'
import { tagsToGive, type NewClientValues } from './newClientWays'

const chosenServices = ({ services }: NewClientValues) => (services.length ? { services } : {})

/** Sends the invitation by email, and returns the link to sign up. */
export const inviteClient = async (values: NewClientValues) => {
  const { email, name, surname, tags, collaborators: collaboratorId } = values
  const person = { email, name: name.trim(), surname: surname.trim(), type: 'client' as const }
  const { url } = await call('addGuest', {
    _guest: { ...person, tags, collaboratorId, ...chosenServices(values) },
  })
  return new URL(url, location.origin).href
}

/** Creates the client, and returns the id of the new client. */
export const createClient = (values: NewClientValues) => {
  const { height, weight } = values
  const record = newClientRecord(
    { ...values, height: height?.toString(), weight: weight?.toString() },
    currentLanguage.value as Language,
  )
  return call(
    'createClient',
    {
      ...record,
      tags: tagsToGive(values),
      personalData: { ...record.personalData, ...chosenServices(values) },
      subscriptionData: {
        collaboratorId: values.collaborators,
        offeredPlans: values.way === 'sendPlan' ? [{ plan: values.plan }] : undefined,
      },
    },
    professional.value!._id,
    values.email,
    'clientInvitation',
  )
}

/** Returns a sign-up link without a plan. Every visitor can use this link. */
export const createSignUpLink = async ({ tags, services }: NewClientValues) => {
  const subdomain = business.value?.personalData?.subdomain ?? ''
  const seal = tags.length ? await call('sealTags', tags) : undefined
  return location.origin + checkoutPath(subdomain, { product: 'invitation', tags, seal, services })
}
