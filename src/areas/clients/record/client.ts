import { computed } from 'vue'
import { Clients } from '@/collections'
import { router } from '@/core/routing'
import { useOpenedDocument } from '@/kit/forms'

/** The id in the address of the page. All screens and dialogs of a client's record use this client. */
export const clientId = computed(() => router.currentRoute.value.params.clientId as string | undefined)
/**
 * For forms about the client. If the client is deleted meanwhile, the form keeps the last known data and shows a
 * notice.
 */
export const useClient = () =>
  useOpenedDocument(
    () => clientId.value,
    id => Clients.findOne(id),
  )
export const client = computed(() => (clientId.value ? Clients.findOne(clientId.value) : undefined))
