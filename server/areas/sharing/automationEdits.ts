import type { Automation } from '@/both/contract/automations'
import { applyEdit } from '../../connection/edits'

/** Returns the automations by type. There is only one of each type, and their ids change with every save. */
const byType = (automations: readonly Automation[]): Record<string, Automation | undefined> =>
  Object.fromEntries(automations.map(({ id: _id, ...automation }) => [automation.type, automation]))

/**
 * Merges an edited list of automations with the stored list, like `applyEdit`. `start` is the list that the page had
 * loaded.
 */
export const editAutomations = (
  stored: readonly Automation[],
  start: readonly Automation[],
  edited: readonly Automation[],
  newId: () => string,
): Automation[] =>
  Object.values(applyEdit(byType(stored), byType(start), byType(edited))).flatMap(automation =>
    automation ? { ...automation, id: newId() } : [],
  )
