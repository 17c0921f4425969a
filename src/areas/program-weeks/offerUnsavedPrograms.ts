import { t } from '@/i18n'
import { offerDrafts, type Drafts } from '@/kit/drafts'

/** If this device has drafts of workout programs or nutrition programs, offers to continue them. */
export const offerUnsavedPrograms = <D extends { readonly place: string }>(
  drafts: Drafts<D>,
  nameOf: (draft: D) => string,
  goOn: (programId: string) => unknown,
) =>
  offerDrafts(drafts, {
    isWanted: () => true,
    textsOf: draft => ({
      title: t(
        draft.place === 'new'
          ? 'library.nutrition.programs.NOTSAVE'
          : 'library.nutrition.programs.NOTSAVEEDIT',
      ),
      text: t('library.nutrition.programs.CONTINUE', {
        name: nameOf(draft) || t('library.activity.workouts.NONAME'),
      }),
    }),
    resume: ({ place }) => goOn(place),
  })
