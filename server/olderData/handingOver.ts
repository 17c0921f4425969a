import { assignCarers } from '../areas/clients'
import { onDue } from '../work/dueWork'

interface HandingOver {
  shared: string
  items: readonly string[]
}

// What was broken off when this version came does not say who leaves the clients: nobody, or all others.
onDue<HandingOver>('assignClients', ({ shared: memberId, items }) =>
  items.forEach(id => assignCarers(id, carers => [...carers, memberId])),
)
onDue<HandingOver>('handOverClients', ({ shared: memberId, items }) =>
  items.forEach(id => assignCarers(id, () => [memberId])),
)
