/**
 * Defines which documents, such as library items, tags and colleagues, the members of a team may refer to in the
 * arguments of a call. `server/rights/argumentIds.ts` checks the ids in every call by these rules.
 *
 * Clients and sessions have no rules here, because the methods check them. Exercises and recipes have no rules either:
 * everybody who may see a workout or a nutrition plan may see its parts.
 */
import { openPrograms } from '@/both/groupRules'
import type { Selector } from '@/both/selector/types'
import type { Caller } from '../rights/caller'
import type { Nameable } from '../rights/argumentIds'
import { isPermitted, presentIn, professionalSide, teamOf, visibleClients } from '../rights/rights'
import { db } from '../store/store'
import { groupsOf } from './groups'
import { inLibrary } from './library'

interface Item {
  readonly _id: string
  readonly owner?: string
  readonly team?: string
  readonly public?: boolean
}

/**
 * If the owner does not share the library (`contentAccess`), collaborators may only use their own items, those of the
 * platform (`public`), and items for which `isUsed` returns true.
 */
const seenUnlessHidden =
  <D extends Item>(isUsed: (caller: Caller, item: D) => boolean = () => false) =>
  (caller: Caller, item: D) =>
    isPermitted(caller, 'contentAccess') ||
    !!item.public ||
    item.owner === professionalSide(caller)._id ||
    isUsed(caller, item)

const offered = (caller: Caller) => inLibrary(teamOf(caller), true)
const nutrition = {
  offered,
  gone: 'nutritionGone',
} as const

const hasClient = (caller: Caller, selector: Selector) =>
  db.Clients.count({ $and: [visibleClients(caller), selector] }) > 0
const hasPlanned = (caller: Caller, selector: Selector) => {
  const events = db.CalEvents.find(selector, { fields: { clientId: 1 } })
  return hasClient(caller, { _id: { $in: events.map(({ clientId }) => clientId) } })
}
/** Selects the clients who have one of these tags. Documents and videos can be limited to such clients. */
const isFor = (tags: unknown): Selector => ({ tags: { $in: Array.isArray(tags) ? tags : [] } })

export const nameable: Nameable = {
  Programs: {
    offered,
    gone: 'programGone',
    isSeen: seenUnlessHidden(
      (caller, { _id }) =>
        hasClient(caller, { 'programs.idProgram': _id }) ||
        groupsOf(caller)
          .flatMap(openPrograms)
          .some(({ programId }) => programId === _id),
    ),
  },
  Workouts: {
    // No method checks the team of a workout that was copied to a calendar or a program, so it is checked here.
    isSeen: (caller: Caller, workout: Item) =>
      ((workout.public || workout.team === teamOf(caller)) && seenUnlessHidden()(caller, workout)) ||
      hasPlanned(caller, { 'workout._id': workout._id }),
  },
  Forms: {
    offered,
    gone: 'formGone',
    isSeen: seenUnlessHidden(
      (caller, { _id: formId }) =>
        hasClient(caller, { 'personalData.forms.formId': formId }) || hasPlanned(caller, { formId }),
    ),
  },
  NutritionPlans: {
    ...nutrition,
    isSeen: seenUnlessHidden((caller, { _id }) =>
      hasClient(caller, { $or: [{ 'nutrition.plan._id': _id }, { 'nutrition.plan.libraryPlanId': _id }] }),
    ),
  },
  GroupsPlanNutri: {
    ...nutrition,
    isSeen: seenUnlessHidden(),
  },
  ProgramsNutrition: {
    isSeen: seenUnlessHidden(),
  },
  FilesForClients: {
    isSeen: seenUnlessHidden<Item & { visibleAllClients?: unknown }>(
      (caller, { _id, visibleAllClients }) =>
        visibleAllClients === true ||
        hasClient(caller, { $or: [{ documents: _id }, isFor(visibleAllClients)] }),
    ),
  },
  VideoSessions: {
    isSeen: seenUnlessHidden<Item & { visibility?: unknown }>(
      (caller, { visibility }) => visibility === -1 || hasClient(caller, isFor(visibility)),
    ),
  },
  Tags: {
    offered: caller => ({ professionalId: teamOf(caller), type: 'client' }),
    gone: 'tagDeleted',
  },
  Professionals: {
    offered: caller => presentIn(teamOf(caller)),
    gone: 'personGone',
  },
}
