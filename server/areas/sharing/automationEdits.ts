import type { Automation } from '@/both/contract/automations'
import { applyEdit } from '../../connection/edits'

/** Automations are compared by type. There is only one of each, and their ids change with every save. */
const byType = (automations: readonly Automation[]): Record<string, Automation | undefined> =>
  Object.fromEntries(automations.map(({ id: _id, ...automation }) => [automation.type, automation]))

/** Like `applyEdit`, for the automations of a tag or a product. */
export const editAutomations = (
  stored: readonly Automation[],
  start: readonly Automation[],
  edited: readonly Automation[],
  newId: () => string,
): Automation[] =>
  Object.values(applyEdit(byType(stored), byType(start), byType(edited))).flatMap(automation =>
    automation ? { ...automation, id: newId() } : [],
  )
