import { Clients } from '@/collections'
import { subscribe } from '@/core/connection'
import { listArguments } from './listQuery'

/** Starts loading the client list while the code of its page is still loading. */
export const askForClients = () => {
  subscribe('clientsAssigned', listArguments)
  subscribe('clientCounts')
  subscribe('allGuests', () => ['client'])
}

/** The clients to show, by the search, filters and sort order of `listQuery`. They stay in the order of the server. */
export const useClientPage = () => {
  const page = subscribe('clientsAssigned', listArguments)
  return {
    get loading() {
      return !page.ready
    },
    get error() {
      return page.error
    },
    get clientsForNewTable() {
      return page.find(Clients)
    },
    get clientsAllCount() {
      return page.count('clientsAllCount')
    },
  }
}
