import { computed, reactive, ref } from 'vue'
import type { MethodArgs } from '@/both/contract'
import type { Language } from '@/both/contract/core'
import { updateHBDataMin } from '@/frame/integrations'
import { alertMessage, alertRefusal, showSuccess } from '@/kit/messages'
import { go, type RouteName } from '@/core/routing'
import { callQuietly } from '@/core/connection'
import { sessionKey } from '@/core/session'
import { currentLanguage, t, type TextKey } from '@/i18n'
import { enterWithNewPassword } from './signIn'

type ProfessionalInfo = MethodArgs<'createProfessional'>[0]
type PersonalData = Omit<
  ProfessionalInfo['personalData'],
  'colorBackground' | 'colorText' | 'originURL_tralo'
>

const WIZARDS = {
  A: 'completeProfileProfessionals',
  B: 'completeProfileProfessionalsHeavy',
} satisfies Record<string, RouteName>

/** The code of whoever has recommended the platform: it stands in the link, and holds from page to page. */
const promoCode = sessionKey<string>('promoCode')

const pause = (duration: number) => new Promise(resolve => setTimeout(resolve, duration))

/** Of several checks the message of the last one that fails stays on screen. */
export const passesChecks = (checks: [passed: boolean, message: TextKey][]) => {
  const failed = checks.findLast(([passed]) => !passed)
  if (failed) void alertMessage(t(failed[1]))
  return !failed
}

/** What the two registration pages share. The account speaks the language in which it was opened. */
export const useRegistration = (registerType: keyof typeof WIZARDS) => {
  const originURL = location.href
  const codeOfLink = new URLSearchParams(location.search).get('ref')?.trim().slice(0, 100)
  if (codeOfLink) promoCode.set(codeOfLink.toUpperCase())
  const consents = reactive({ terms: false, communications: false })
  const friendCode = ref(promoCode.value ?? '')

  /** Links also carry the codes of campaigns: only what was typed has to be somebody's. */
  const takeFriendCode = async () => {
    const code = friendCode.value.trim().toUpperCase()
    const isKnown = !code || code === promoCode.value || (await callQuietly('checkRegisterPromoCode', code))
    if (isKnown) promoCode.set(code || undefined)
    else void alertMessage(t('registertralo.UNKNOWNCODE'))
    return isKnown
  }

  const professionalInfo = (personalData: PersonalData): ProfessionalInfo => ({
    personalData: {
      ...personalData,
      colorBackground: '#000000',
      colorText: '#ffffff',
      originURL_tralo: originURL,
    },
    subscriptionData: { compliance: { day: 0, week: 0, month: 0 }, promoCode: promoCode.value },
    notifications: { chat: true, tasks: true },
    consents: { terms: true, communications: consents.communications, updateDate: new Date() },
    registerInfo: { registerType, registerStage: 0 },
  })

  const createAccount = async (personalData: PersonalData, password: string) => {
    const { email } = personalData
    await callQuietly('userSignup', email, password)
    return callQuietly(
      'createProfessional',
      professionalInfo(personalData),
      email,
      'professional',
      currentLanguage.value as Language,
    )
  }

  const enter = async ({ email, business }: PersonalData, password: string) => {
    updateHBDataMin(email, business ?? '')
    showSuccess(t('clients.clientside.swal.WELCOME'), t('clients.clientside.swal.COMPLETEDATA'))
    if (!(await enterWithNewPassword(email, password))) return
    await pause(2000)
    await go(WIZARDS[registerType])
  }

  const state = ref<'filling' | 'creating' | 'preparing'>('filling')

  const register = async (personalData: PersonalData, password: string) => {
    if (state.value !== 'filling') return
    state.value = 'creating'
    try {
      if (!(await takeFriendCode())) return void (state.value = 'filling')
      await createAccount(personalData, password)
      state.value = 'preparing'
      await enter(personalData, password)
    } catch (error) {
      state.value = 'filling'
      alertRefusal(error)
    }
  }

  return {
    consents,
    friendCode,
    register,
    busy: computed(() => state.value === 'creating'),
    preparing: computed(() => state.value === 'preparing'),
  }
}
