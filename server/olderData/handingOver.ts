import { assignCarers } from '../areas/clients'
import { onDue } from '../work/dueWork'

interface HandingOver {
  shared: string
  items: readonly string[]
}

// Handles due work that an earlier version has stored. It does not say which trainers the clients lose: none with the
// first kind of work, all others with the second.
onDue<HandingOver>('assignClients', ({ shared: memberId, items }) =>
  items.forEach(id => assignCarers(id, carers => [...carers, memberId])),
)
onDue<HandingOver>('handOverClients', ({ shared: memberId, items }) =>
  items.forEach(id => assignCarers(id, () => [memberId])),
)
