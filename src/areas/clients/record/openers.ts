import type { Message } from '@/both/contract/chat'
import type { Form } from '@/both/contract/clientRecord'
import type { Client, ClientForm } from '@/both/contract/clients'
import type { Professional } from '@/both/contract/core'
import { fullName } from '@/both/people'
import { openDialog } from '@/kit/dialogs'
import { chooseChatWith } from '@/frame/chatWithClient'
import { call } from '@/core/connection'
import { sessionKey } from '@/core/session'

declare module '@/kit/dialogs' {
  interface Dialogs {
    chatsHistoryModal: true
    clientNotesModal: true
    editClientProfileModal: true
    sendAppClientModal: true
    viewFormsModal: true
    viewInitialFormModal: true
  }
}

/** Of which form the answers are shown: one that was sent, or the client's initial form. */
export const formInfo = sessionKey<'initialForm' | ClientForm>('form-info')
export const formQuestions = sessionKey<Form['questions']>('formQuestions')
export const selectedForm = sessionKey<Pick<Form, 'questions' | 'name' | 'automatic'>>('selectedForm')
export const readOnlyForm = sessionKey<boolean>('readOnlyForm')

export const openFormAnswers = (form: 'initialForm' | ClientForm) => {
  formInfo.set(form)
  openDialog('viewInitialFormModal')
}

export const showForm = ({ name, questions, automatic }: Form) => {
  formQuestions.set(questions)
  selectedForm.set({ name, questions, automatic })
  readOnlyForm.set(true)
  openDialog('viewFormsModal')
}

export const selectedColId = sessionKey<string>('selected-colId')
export const selectedChatColProfile = sessionKey<{ _id: string; name: string; imgId?: string }>(
  'selected-chat-ColProfile',
)
export const historyColChats = sessionKey<Message[]>('historyColChats')

const MOST_MESSAGES = 150

/** Shows what a member of the team and a client have written to each other. */
export const openChatsHistory = async (client: Client, member: Professional) => {
  const messages = await call('getChatsByCol', member._id, client._id, MOST_MESSAGES)
  chooseChatWith(client)
  selectedColId.set(member._id)
  const imgId = member.personalData?.images?.profileId
  selectedChatColProfile.set({ _id: member._id, name: fullName(member), imgId })
  historyColChats.set(messages)
  openDialog('chatsHistoryModal')
}
