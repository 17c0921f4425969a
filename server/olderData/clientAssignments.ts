import { assignCarers } from '../areas/clients'
import { onDue } from '../work/dueWork'

interface HandingOver {
  shared: string
  items: readonly string[]
}

// Handles due work that earlier versions of the application have stored, to assign clients to the trainer `shared`.
// With `assignClients`, the clients keep their other trainers. With `handOverClients`, they lose their other trainers.
onDue<HandingOver>('assignClients', ({ shared: memberId, items }) =>
  items.forEach(id => assignCarers(id, carers => [...carers, memberId])),
)
onDue<HandingOver>('handOverClients', ({ shared: memberId, items }) =>
  items.forEach(id => assignCarers(id, () => [memberId])),
)
