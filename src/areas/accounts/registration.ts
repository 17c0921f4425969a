import { ref } from 'vue'
import type { MethodArgs } from '@/both/contract'
import type { Language } from '@/both/contract/core'
import { openedLink } from '@/core/openedLink'
import { updateHBDataMin } from '@/frame/integrations'
import { go, type RouteName } from '@/core/routing'
import { callQuietly, Refused } from '@/core/connection'
import { sessionKey } from '@/core/session'
import { currentLanguage, t } from '@/i18n'
import { checkEmailIsFree } from './checkEmailIsFree'
import { signInWithNewPassword } from './signIn'

type ProfessionalInfo = MethodArgs<'createProfessional'>[0]
type PersonalData = Omit<
  ProfessionalInfo['personalData'],
  'colorBackground' | 'colorText' | 'originURL_tralo'
>

const WIZARDS = {
  A: 'completeProfileProfessionals',
  B: 'completeProfileProfessionalsHeavy',
} satisfies Record<string, RouteName>

/** The referral code from the link, in the query parameter `ref`. Kept while the visitor opens other pages. */
const promoCode = sessionKey<string>('promoCode')

const pause = (duration: number) => new Promise(resolve => setTimeout(resolve, duration))

interface RegistrationInput {
  password: string
  friendCode: string
  communications: boolean
}

/** The form field that shows the error, by error code. */
export const REFUSALS = {
  unknownFriend: 'friendCode',
  emailTaken: 'email',
  ownEmailTaken: 'email',
  badEmail: 'email',
} as const

/**
 * The logic of both registration pages: `registerTralo.vue` (type A) and `registerTraloHeavy.vue` (type B). The account
 * gets the language in which the page is shown.
 */
export const useRegistration = (registerType: keyof typeof WIZARDS) => {
  const { query, address: originURL } = openedLink()
  const [emailOfLink, proof] = [query.email, query.proof].map(given =>
    typeof given === 'string' ? given : '',
  )
  const codeOfLink = new URLSearchParams(location.search).get('ref')?.trim().slice(0, 100)
  if (codeOfLink) promoCode.set(codeOfLink.toUpperCase())
  const preparing = ref(false)

  /**
   * Checks and stores a referral code that the visitor has typed. A code from the link is not checked, because it may
   * also belong to an advertising campaign.
   */
  const checkFriendCode = async (typed: string) => {
    const code = typed.trim().toUpperCase()
    const isKnown = !code || code === promoCode.value || (await callQuietly('checkRegisterPromoCode', code))
    if (!isKnown) throw new Refused('unknownFriend', t('registertralo.UNKNOWNCODE'))
    promoCode.set(code || undefined)
  }

  const professionalInfo = (personalData: PersonalData, communications: boolean): ProfessionalInfo => ({
    personalData: {
      ...personalData,
      colorBackground: '#000000',
      colorText: '#ffffff',
      originURL_tralo: originURL,
    },
    subscriptionData: { compliance: { day: 0, week: 0, month: 0 }, promoCode: promoCode.value },
    notifications: { chat: true, tasks: true },
    consents: { terms: true, communications, updateDate: new Date() },
    registerInfo: { registerType, registerStage: 0 },
  })

  const checkEmail = (email: string) => checkEmailIsFree(email, proof)

  const createAccount = async (
    personalData: PersonalData,
    { password, communications }: RegistrationInput,
  ) => {
    const { email } = personalData
    await checkEmail(email)
    await callQuietly('userSignup', email, password)
    return callQuietly(
      'createProfessional',
      professionalInfo(personalData, communications),
      email,
      'professional',
      currentLanguage.value as Language,
    )
  }

  const signInAndOpenWizard = async ({ email, business }: PersonalData, password: string) => {
    updateHBDataMin(email, business ?? '')
    if (!(await signInWithNewPassword(email, password))) return
    await pause(2000)
    await go(WIZARDS[registerType])
  }

  const register = async (personalData: PersonalData, typed: RegistrationInput) => {
    await checkFriendCode(typed.friendCode)
    await createAccount(personalData, typed)
    preparing.value = true
    try {
      await signInAndOpenWizard(personalData, typed.password)
    } finally {
      preparing.value = false
    }
  }

  return { register, checkEmail, preparing, friendCode: promoCode.value ?? '', email: emailOfLink ?? '' }
}
