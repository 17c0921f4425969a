/** Defines the forms of the settings that only consist of checkboxes. `SwitchForm` shows them. */
import type { Professional } from '@/both/contract/core'
import { call } from '@/core/connection'
import type { TextKey } from '@/i18n'
import type { Edit } from '@/kit/forms'

type Ticked = Record<string, boolean>

/** A form that only consists of checkboxes. */
export interface Switches {
  title: TextKey
  text?: TextKey
  /** The id of the "save" button. */
  saveId: string
  lines: { name: string; label: TextKey; hint?: TextKey }[]
  read: (own: Professional) => Ticked
  /**
   * Sends the changed checkboxes. The server does not need the initial values, because users who change the same
   * checkbox always set the same value.
   */
  change: (edit: Pick<Edit<Ticked>, 'changes'>) => Promise<unknown>
}

export const SWITCHES = {
  archiving: {
    title: 'settings.archiving.TITLE',
    saveId: 'saveArchiveConfig',
    lines: [{ name: 'archiveCalEvent', label: 'settings.archiving.LABEL', hint: 'settings.archiving.HINT' }],
    read: ({ preferences }) => ({ archiveCalEvent: !!preferences?.archiveCalEvent }),
    change: ({ changes: { archiveCalEvent } }) => call('archiveConfig', !!archiveCalEvent),
  },
  sharedLibrary: {
    title: 'settings.sharedLibrary.TITLE',
    saveId: 'saveBiblioTraloContent',
    lines: [{ name: 'isShown', label: 'settings.sharedLibrary.LABEL', hint: 'settings.sharedLibrary.HINT' }],
    read: ({ preferences }) => ({ isShown: !!preferences?.library?.senvaraContent }),
    change: ({ changes: { isShown } }) => call('biblioTraloContentVisibility', !!isShown),
  },
  externalView: {
    title: 'settings.externalView.TITLE',
    saveId: 'saveExternalView',
    lines: [
      { name: 'externalView', label: 'settings.externalView.LABEL', hint: 'settings.externalView.HINT' },
    ],
    read: ({ preferences }) => ({ externalView: !!preferences?.library?.btnViewSessionExternal }),
    change: ({ changes: { externalView } }) => call('externalViewConfig', !!externalView),
  },
  printing: {
    title: 'settings.printing.TITLE',
    saveId: 'savePrintConfig',
    lines: [
      { name: 'printWorkOut', label: 'settings.printing.WORKOUTS' },
      { name: 'printNutriPlan', label: 'settings.printing.NUTRITION' },
    ],
    read: ({ preferences }) => ({
      printWorkOut: !!preferences?.print?.workout,
      printNutriPlan: !!preferences?.print?.nutriPlan,
    }),
    change: ({ changes: { printWorkOut, printNutriPlan } }) =>
      call('printConfig', printWorkOut, printNutriPlan),
  },
  notifications: {
    title: 'settings.notifications.TITLE',
    text: 'settings.notifications.TEXT',
    saveId: 'saveNotifyConfig',
    lines: [
      {
        name: 'notifyCalEvent',
        label: 'settings.notifications.PLANNED',
        hint: 'settings.notifications.PLANNEDHINT',
      },
      {
        name: 'notifyRenewal',
        label: 'settings.notifications.RENEWAL',
        hint: 'settings.notifications.RENEWALHINT',
      },
    ],
    read: ({ preferences }) => ({
      notifyCalEvent: !!preferences?.notifyCalEvent,
      notifyRenewal: !!preferences?.notifyRenewal,
    }),
    change: ({ changes: { notifyCalEvent, notifyRenewal } }) =>
      call('notifyConfig', notifyCalEvent, notifyRenewal),
  },
  tax: {
    title: 'settings.tax.TITLE',
    saveId: 'saveModifyTax',
    lines: [{ name: 'modifyTax', label: 'settings.tax.LABEL', hint: 'settings.tax.HINT' }],
    read: ({ preferences }) => ({ modifyTax: !!preferences?.payments?.modifyTax }),
    change: ({ changes: { modifyTax } }) => call('saveModifyTax', { modifyTax: !!modifyTax }),
  },
} satisfies Record<string, Switches>
