import type { MethodArgs } from '@/both/contract'
import type { Guest } from '@/both/contract/accounts'
import type { Language } from '@/both/contract/core'
import { showSuccess } from '@/kit/messages'
import { router } from '@/core/routing'
import { callQuietly } from '@/core/connection'
import { currentLanguage, t } from '@/i18n'
import { checkEmailIsFree } from './checkEmailIsFree'
import { signInWithNewPassword } from './signIn'

interface NewCollaborator {
  name: string
  surname: string
  email: string
  password: string
}

type CollaboratorInfo = MethodArgs<'createCollaborator'>[0]

const collaboratorInfo = (
  { name, surname, email }: NewCollaborator,
  guest: Guest,
  profileId?: string,
): CollaboratorInfo => ({
  guestId: guest._id,
  personalData: {
    name: name.toUpperCase(),
    surname: surname.toUpperCase(),
    email,
    images: { profileId: profileId ?? null },
  },
  subscriptionData: {
    teamProfessional: guest.professionalId!,
    status: 'active',
    compliance: { day: 0, week: 0, month: 0 },
  },
  notifications: { chat: false, tasks: false },
  preferences: { settings: { language: currentLanguage.value as Language } },
})

/** Creates the account of an invited collaborator, signs in, and opens the home page. */
export const joinTeam = async (typed: NewCollaborator, guest: Guest, profileId?: string) => {
  const email = typed.email.trim().toLowerCase()
  const info = collaboratorInfo({ ...typed, email }, guest, profileId)
  const { proof: proofOfLink } = router.currentRoute.value.query
  const proof = typeof proofOfLink === 'string' ? proofOfLink : undefined
  await checkEmailIsFree(email, proof, guest._id)
  await callQuietly('userSignup', email, typed.password)
  const invitation = { _id: guest._id, proof }
  await callQuietly('createCollaborator', info, invitation, email, 'collaborator')
  showSuccess(t('clients.clientside.swal.CONGRAT'), t('clients.clientside.swal.ACCOUNTCREATED'))
  if (!(await signInWithNewPassword(email, typed.password))) return
  await router.push('/')
}
