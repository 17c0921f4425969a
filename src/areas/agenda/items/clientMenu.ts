import { mayWriteTo } from '@/both/chatLimits'
import type { Client } from '@/both/contract/clients'
import { go } from '@/core/routing'
import { business, isRole, professional } from '@/core/whoAmI'
import { chooseChatWith } from '@/frame/selectedChat'
import { t } from '@/i18n'
import type { MenuItem } from '@/kit/inputs/MenuButton.vue'

export const openChatWith = (person: { readonly _id: string }) => {
  chooseChatWith(person)
  return go('chat')
}

const isAssigned = ({ subscriptionData }: Client) =>
  !!subscriptionData.collaboratorId?.includes(professional.value?._id ?? '')

/**
 * Returns the menu of a client: chat, profile and calendar. Collaborators see the profile and the calendar only if the
 * client is assigned to them.
 */
export const clientMenu = (client: Client): MenuItem[] => {
  const isOwner = isRole('professional')
  const canChat = mayWriteTo(client, business.value, professional.value?._id ?? '')
  return [
    ...(canChat
      ? [
          {
            label: t('clients.clientside.information.SEECHAT'),
            icon: 'misc-chat-outline-1' as const,
            run: () => openChatWith(client),
          },
        ]
      : []),
    ...(isOwner || isAssigned(client)
      ? [
          {
            label: t('modals.viewevent.SEEPROFILE'),
            icon: 'misc-user' as const,
            run: () => go('clientInformation', { clientId: client._id }),
          },
          {
            label: t('modals.viewevent.SEECALENDAR'),
            icon: 'misc-calendar-1' as const,
            run: () => go('clientPlanification', { clientId: client._id }),
          },
        ]
      : []),
  ]
}
