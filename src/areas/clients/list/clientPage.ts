import { Clients } from '@/collections'
import { subscribe } from '@/core/connection'
import { listArguments } from './listQuery'

/** Starts loading the client list while the code of its page is still loading. */
export const preloadClients = () => {
  subscribe('clientsAssigned', listArguments)
  subscribe('clientCounts')
  subscribe('allGuests', () => ['client'])
}

/**
 * Returns the clients that match the search and filters of `listQuery`. The server has already sorted these clients.
 */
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
