import { useReading } from '@/areas/messaging'
import { callQuietly } from '@/core/connection'
import { client } from '@/core/whoAmI'

/**
 * Removes the mark for new tasks from the menu as soon as the client sees a page with these tasks. `isLoaded` tells
 * whether the page shows them already.
 */
export const useTaskMark = (isLoaded: () => boolean) =>
  useReading({
    isRead: () => true,
    newestInView: () => (isLoaded() && client.value?.notifications?.task ? 'tasks' : undefined),
    read: () => callQuietly('clearTaskMark').catch(console.error),
  })
