import { assignCarers } from '../areas/clients'
import { onDue } from '../work/dueWork'

interface HandingOver {
  shared: string
  items: readonly string[]
}

// Handles due work that an earlier version has stored to assign clients to a trainer, `shared`. With `assignClients`,
// the clients keep their other trainers. With `handOverClients`, they lose them.
onDue<HandingOver>('assignClients', ({ shared: memberId, items }) =>
  items.forEach(id => assignCarers(id, carers => [...carers, memberId])),
)
onDue<HandingOver>('handOverClients', ({ shared: memberId, items }) =>
  items.forEach(id => assignCarers(id, () => [memberId])),
)
