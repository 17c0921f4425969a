import type { Automation, AutomationOf } from '@/both/contract/automations'
import type { Professional } from '@/both/contract/core'
import type { ProductContent } from '@/both/contract/products'
import type { GeneratedBy } from '@/both/contract/vouchers'
import type { Complete } from '@/both/fields'
import { NO_TAX, taxIdOf } from '@/both/products'
import { contentOf } from '@/both/sessionVouchers'
import { now } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { applyEdit } from '../../connection/edits'
import { refuse } from '../../rights/refuse'
import { ownerOnly } from '../../rights/rights'
import { copiesOfTypes } from '../session-types'
import { editAutomations } from '../sharing'

/**
 * The fields of a product's voucher that buyers can read: the number and types of the sessions, how often the voucher
 * is renewed, and until when it can be used.
 */
export const VOUCHER_OFFER_FIELDS = [
  'type',
  'sessions',
  'categorySession._id',
  'categorySession.name',
  'renew',
  'expirationDate',
  'expirationDays',
].map(field => `automations.${field}`)

const isVoucherOffer = (automation: Automation): automation is AutomationOf<'sessionsBonus'> =>
  automation.type === 'sessionsBonus'

/**
 * Adds the fields of a product's voucher that pages do not send, and moves the voucher to the end of the automations. A
 * product has at most one voucher.
 */
function completed(caller: Caller, automations: readonly Automation[], generatedBy: GeneratedBy) {
  const others = automations.filter(automation => !isVoucherOffer(automation))
  const voucherOffer = automations.find(isVoucherOffer)
  if (!voucherOffer) return others
  const { categorySession: _, ...content } = contentOf(voucherOffer)
  const categorySession = copiesOfTypes(caller, voucherOffer.categorySession)
  const completedOffer: Automation = {
    type: 'sessionsBonus',
    ...content,
    ...(categorySession && { categorySession }),
    title: content.name,
    generatedBy,
    createdAt: now(),
    visibleToClients: true,
  }
  return [...others, completedOffer]
}

/** Returns an automation as the page sends it, without the fields that the server adds. */
const withoutServerFields = (automation: Automation): Automation =>
  isVoucherOffer(automation) ? { type: 'sessionsBonus', ...contentOf(automation) } : automation

export const newContent = <P extends ProductContent>(
  caller: Caller,
  product: P,
  generatedBy: GeneratedBy,
) => ({
  ...product,
  name: product.name.trim(),
  automations: completed(caller, product.automations, generatedBy),
  updatedAt: now(),
})

type Stored = Partial<Omit<ProductContent, 'automations'>> & { readonly automations?: readonly Automation[] }

/** Applies an edit to a product. Changes that others have made since the editor was opened (`start`) are kept. */
export function editedContent(
  caller: Caller,
  { name = '', description = '', visibleAllClients = false, automations = [] }: Stored,
  { automations: edited, ...fields }: ProductContent,
  start: Partial<ProductContent> | undefined,
  generatedBy: GeneratedBy,
) {
  const stored: Complete<Omit<ProductContent, 'automations'>> = { name, description, visibleAllClients }
  const { automations: startAutomations = automations.map(withoutServerFields), ...before } = start ?? {}
  const mergedAutomations = editAutomations(
    automations.map(withoutServerFields),
    startAutomations.map(withoutServerFields),
    edited.map(withoutServerFields),
    caller.newId,
  )
  const merged = applyEdit({ ...stored }, { ...stored, ...before }, fields)
  return newContent(caller, { ...merged, automations: mergedAutomations }, generatedBy)
}

/** Returns the team's owner, or throws if there is no account for payments yet. */
export function sellerOf(caller: Caller) {
  const owner = ownerOnly(caller)
  return owner.paymentsData?.stripe_user_id ? owner : refuse('noAccount')
}

/** Returns the tax fields of a product. Throws if the business does not have the chosen tax. */
export function taxOf({ paymentsData }: Professional, chosen: string) {
  const taxStripeId = taxIdOf(chosen)
  if (taxStripeId === NO_TAX.id) return { taxStripeId, taxName: NO_TAX.name }
  const tax = paymentsData?.stripeTax?.find(({ stripe_taxRate }) => stripe_taxRate === taxStripeId)
  return tax ? { taxStripeId, taxName: tax.name } : refuse('noTax')
}
