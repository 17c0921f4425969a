import { computed } from 'vue'
import { Clients } from '@/collections'
import { router } from '@/core/routing'
import { useOpenedDocument } from '@/kit/forms'

/** The id of the client in the address of the page. Used by all pages and dialogs of a client's record. */
export const clientId = computed(() => router.currentRoute.value.params.clientId as string | undefined)
/**
 * Returns the client whose id is in the address of the page, for forms. If the client is deleted while a form is open,
 * the form keeps the last known data and shows a notice.
 */
export const useClient = () =>
  useOpenedDocument(
    () => clientId.value,
    id => Clients.findOne(id),
  )
export const client = computed(() => (clientId.value ? Clients.findOne(clientId.value) : undefined))
