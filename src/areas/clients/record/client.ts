import { computed } from 'vue'
import { Clients } from '@/collections'
import { router } from '@/core/routing'
import { useOpened } from '@/kit/forms'

/** The screens of a client's file, and all their dialogs, work on the client in the address. */
export const clientId = computed(() => router.currentRoute.value.params.clientId as string | undefined)
/** For whoever writes something about the client. */
export const useClient = () =>
  useOpened(
    () => clientId.value,
    id => Clients.findOne(id),
  )
export const client = computed(() => (clientId.value ? Clients.findOne(clientId.value) : undefined))
