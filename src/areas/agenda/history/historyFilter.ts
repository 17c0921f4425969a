import { shallowRef } from 'vue'
import type { HistoryFilter } from '@/both/contract/agendaItems'
import type { SessionTypeCopy } from '@/both/contract/sessionTypes'
import type { NamedPeople } from '@/areas/sharing'
import { openDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    filterActivityHistoryModal: true
  }
}

type Action = NonNullable<HistoryFilter['actions']>[number]
/** The actions in the history that each checkbox of the filter shows. */
export const ACTIONS = {
  book: ['book'],
  cancel: ['cancel'],
  queue: ['queue_up', 'queue_down'],
  create: ['create'],
  edit: ['edit'],
  delete: ['delete'],
} as const satisfies Record<string, readonly Action[]>

export interface HistoryAnswers {
  /** Filters by who made the change: clients, team members, or both. */
  doneBy: 'client' | 'professional' | 'both'
  clients: NamedPeople
  members: string[]
  types: SessionTypeCopy[]
  modes: ('face2face' | 'online')[]
  actions: (keyof typeof ACTIONS)[]
}
export const noHistoryAnswers = (): HistoryAnswers => ({
  doneBy: 'both',
  clients: { allBut: false, people: [] },
  members: [],
  types: [],
  modes: [],
  actions: [],
})

/** The current filter of the history. Reset when the user leaves the page. */
export const historyAnswers = shallowRef(noHistoryAnswers())

const unlessEmpty = <T>(answers: readonly T[]) => (answers.length ? [...answers] : undefined)

/** Converts the answers to the filter that the server expects. Undefined if no question is answered. */
export const historyFilterOf = (answers: HistoryAnswers): HistoryFilter | undefined => {
  const { doneBy } = answers
  const filter = {
    doneBy: doneBy === 'both' ? undefined : doneBy,
    clients: unlessEmpty(answers.clients.people.map(({ _id }) => _id)),
    members: unlessEmpty(answers.members),
    types: unlessEmpty(answers.types.map(({ _id }) => _id)),
    modes: unlessEmpty(answers.modes),
    actions: unlessEmpty(answers.actions.flatMap((name): readonly Action[] => ACTIONS[name])),
  }
  return Object.values(filter).some(Boolean) ? filter : undefined
}

export const openHistoryFilter = () => openDialog('filterActivityHistoryModal')
