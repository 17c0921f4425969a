import type { Automation } from '@/both/contract/automations'
import type { Addon, Plan } from '@/both/contract/products'
import type { GeneratedBy, VoucherContent } from '@/both/contract/vouchers'
import { copyType } from '@/both/sessionTypeRules'
import { db } from '../store/store'
import { CARD_ACCOUNT, daysFromNow, PROFESSIONAL } from './core'
import { sessionTypeId } from './sessionTypes'

const VAT = { taxName: 'IVA 21%', taxStripeId: 'txr_21' }

const voucherOffer = (generatedBy: GeneratedBy, content: VoucherContent): Automation => ({
  ...content,
  type: 'sessionsBonus',
  title: content.name,
  generatedBy,
  createdAt: daysFromNow(-30),
  visibleToClients: true,
})
const typeOf = (index: number) => copyType(db.SessionTypes.findOne(sessionTypeId(index))!)

const plans = (): (Pick<Plan, 'name' | 'price' | 'frecuency'> & Partial<Plan>)[] => [
  {
    name: 'Entrenamiento online',
    description: 'Tu programa en la app, revisado cada semana, y chat siempre que lo necesites.',
    price: 49,
    frecuency: '1',
    trialPeriod: 14,
    visibleAllClients: true,
    automations: [
      {
        id: 'welcome',
        type: 'iniChat',
        message: '¡Qué bien que estés aquí! Mañana te escribo para empezar.',
      },
      { id: 'tags', type: 'clientTags', tags: ['online'] },
    ],
  },
  {
    name: 'Fuerza en 12 semanas',
    description: 'Doce semanas de fuerza con dos sesiones presenciales al mes.',
    price: 129.5,
    frecuency: '3',
    firstMonthExtra: 159.5,
    visibleAllClients: true,
    automations: [
      voucherOffer('SUBPLAN', {
        name: 'Dos sesiones al mes',
        sessions: '2',
        categorySession: [typeOf(0)],
        renew: { renewEveryNumber: '1', renewPeriod: 'months', renewOn: '1' },
      }),
    ],
  },
  { name: 'Nutrición', price: 35, frecuency: '1' },
  { name: 'Entrenamiento y nutrición', price: 75, frecuency: '1', visibleAllClients: true },
  { name: 'Runners', price: 39.9, frecuency: '1' },
]

const addons = (): (Pick<Addon, 'name' | 'price'> & Partial<Addon>)[] => [
  {
    name: 'Análisis de la pisada',
    description: 'Grabamos cómo corres y te decimos qué zapatillas necesitas.',
    price: '60',
    visibleAllClients: true,
  },
  { name: 'Plan para las vacaciones', price: '25' },
  { name: 'Menú semanal para toda la familia', price: '39.90' },
  {
    name: 'Bono de 10 sesiones',
    price: 380,
    visibleAllClients: true,
    automations: [voucherOffer('ONETIME', { name: 'Diez sesiones', sessions: '10', expirationDays: '180' })],
  },
]

/** Writes products, and coupons of every kind. One coupon has ended, and one is used up. */
export function writeProducts() {
  plans().forEach((plan, index) =>
    db.SubscriptionPlans.insert({
      trialPeriod: false,
      automations: [],
      ...VAT,
      ...plan,
      _id: `samplePlan${index + 1}`,
      currency: 'eur',
      owner: PROFESSIONAL,
      removed: false,
      updatedAt: daysFromNow(-1 - index),
    }),
  )
  addons().forEach((addon, index) =>
    db.Addons.insert({
      visibleAllClients: false,
      automations: [],
      ...VAT,
      ...addon,
      _id: `sampleAddon${index + 1}`,
      currency: 'eur',
      professionalId: PROFESSIONAL,
      removed: false,
      updatedAt: daysFromNow(-1 - index),
    }),
  )
  const inSeconds = (days: number) => Math.trunc(+daysFromNow(days) / 1000)
  const common = { account: CARD_ACCOUNT, times_redeemed: 0 }
  const coupons = [
    { code: 'BIENVENIDA', percent_off: 20, duration: 'once', times_redeemed: 17 },
    { code: 'AMIGOS', amount_off: 1250, currency: 'eur', duration: 'repeating', duration_in_months: 3 },
    { code: 'FAMILIA', percent_off: 10, duration: 'forever', max_redemptions: 5, times_redeemed: 5 },
    { code: 'OTOÑO20', percent_off: 20, duration: 'once', redeem_by: inSeconds(-20), times_redeemed: 8 },
  ] as const
  coupons.forEach((coupon, index) =>
    db.CardCoupons.insert({
      ...common,
      ...coupon,
      _id: `sampleCoupon${index + 1}`,
      createdAt: daysFromNow(-40 - 30 * index),
    }),
  )
}
