import { Clients } from '@/collections'
import { subscribe } from '@/core/connection'
import { listArguments } from './listQuery'

/** Beside the code of the list. */
export const askForClients = () => {
  subscribe('clientsAssigned', listArguments)
  subscribe('clientCounts')
  subscribe('allGuests', () => ['client'])
}

/** The page of clients that the list's keys ask for, in the server's order; all who use it here share it. */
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
