/**
 * Combines a screen with a layout, which has the bars around the screen. The `routes.ts` of each area uses these
 * functions. The last parameter loads the dialogs of the screen.
 */
import type { LazyComponent, Rendering, RouteName } from '@/core/routing'
import { lazyDialogs } from './lazyDialogs'
import * as layoutPages from './layoutPages.vue'

export const layouts = {
  layouth: () => import('./layouth.vue'),
  layoutLanding: () => import('./layoutLanding.vue'),
  layoutPages: async () => layoutPages,
  layoutProgram: () => import('./layoutProgram.vue'),
  layoutLibrary: () => import('./layoutLibrary.vue'),
  layoutPayments: () => import('./layoutPayments.vue'),
  layoutTraloClub: () => import('./layoutTraloClub.vue'),
}

/** The screens of an area, by route name. */
export type Screens = Partial<Record<RouteName, Rendering>>

export const renderTemplate = (
  layout: LazyComponent,
  content: LazyComponent,
  bodyContent?: LazyComponent,
): Rendering => ({
  layout,
  content,
  bodyContent: bodyContent && lazyDialogs(bodyContent),
})

const renderIn = (layout: LazyComponent) => (content: LazyComponent, bodyContent?: LazyComponent) =>
  renderTemplate(layout, content, bodyContent)

/** A top bar on wide screens, a tab bar at the bottom of phones. */
export const renderLayoutH = renderIn(layouts.layouth)
/** Like `renderLayoutH`, for public pages. Visitors do not load the code for signed-in users. */
export const renderLayoutLanding = renderIn(layouts.layoutLanding)
/** Public pages without navigation. */
export const renderPage = renderIn(layouts.layoutPages)
/** The pages of one client's file. */
export const renderLayoutProgram = renderIn(layouts.layoutProgram)
export const renderLayoutLibrary = renderIn(layouts.layoutLibrary)
/** The screens about payments, with a side bar. */
export const renderLayoutPayments = renderIn(layouts.layoutPayments)
export const renderPageClub = renderIn(layouts.layoutTraloClub)
