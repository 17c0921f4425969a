import type { Component } from 'vue'
import type { LocationQuery, RouteParams } from 'vue-router'
import type { RouteName } from './paths'

export type LayoutName =
  | 'layout'
  | 'layouth'
  | 'layoutLanding'
  | 'layoutPages'
  | 'layoutProgram'
  | 'layoutLibrary'
  | 'layoutPayments'
  | 'layoutTraloClub'

/** A screen, loaded when its route is first opened. */
type Screen = () => Promise<{ default: Component }>

/** What stands around the screens. */
export const layouts: Record<LayoutName, Screen> = {
  layout: () => import('@/frame/layout.vue'),
  layouth: () => import('@/frame/layouth.vue'),
  layoutLanding: () => import('@/frame/layoutLanding.vue'),
  layoutPages: () => import('@/frame/layoutPages.vue'),
  layoutProgram: () => import('@/frame/layoutProgram.vue'),
  layoutLibrary: () => import('@/frame/layoutLibrary.vue'),
  layoutPayments: () => import('@/frame/layoutPayments.vue'),
  layoutTraloClub: () => import('@/frame/layoutTraloClub.vue'),
}

/** What a route shows: a layout with its two regions. */
export interface Rendering {
  layout: LayoutName
  content: Screen
  /** Usually the dialogs that the screen opens. */
  bodyContent?: Screen
  /** Subscribes what the screen will show first, while its code is on its way. The screen then takes over. */
  askAhead?: (params: RouteParams, query: LocationQuery) => void
}

/** The screens of an area, by the names of their routes. */
export type Screens = Partial<Record<RouteName, Rendering>>

export const renderTemplate = (layout: LayoutName, content: Screen, bodyContent?: Screen): Rendering => ({
  layout,
  content,
  bodyContent,
})

const renderIn = (layout: LayoutName) => (content: Screen, bodyContent?: Screen) =>
  renderTemplate(layout, content, bodyContent)

/** The top bar `topnavbar`, and a footer. */
export const renderLayout = renderIn('layout')
/** A top bar on wide screens, a tab bar at the bottom of phones. */
export const renderLayoutH = renderIn('layouth')
/** The same on a page that visitors come to from everywhere. */
export const renderLayoutLanding = renderIn('layoutLanding')
/** Public pages without navigation. */
export const renderPage = renderIn('layoutPages')
/** The pages of one client's file. */
export const renderLayoutProgram = renderIn('layoutProgram')
export const renderLayoutLibrary = renderIn('layoutLibrary')
/** The screens about money, with their side bar. */
export const renderLayoutPayments = renderIn('layoutPayments')
export const renderPageClub = renderIn('layoutTraloClub')
