import type { z } from 'zod'
import * as academy from './academy'
import * as accounts from './accounts'
import * as agenda from './agenda'
import * as agendaItems from './agendaItems'
import * as appointments from './appointments'
import * as booking from './booking'
import * as calEvents from './calEvents'
import * as cards from './cards'
import * as chat from './chat'
import * as clientRecord from './clientRecord'
import * as clients from './clients'
import * as club from './club'
import * as community from './community'
import * as core from './core'
import * as dashboard from './dashboard'
import * as documents from './documents'
import * as exercises from './exercises'
import * as foods from './foods'
import * as forms from './forms'
import * as home from './home'
import * as landing from './landing'
import * as leads from './leads'
import * as library from './library'
import * as liveSessions from './liveSessions'
import * as marketList from './marketList'
import * as newClients from './newClients'
import * as nutritionEvents from './nutritionEvents'
import * as nutritionGroups from './nutritionGroups'
import * as nutritionPlans from './nutritionPlans'
import * as nutritionPrograms from './nutritionPrograms'
import * as payments from './payments'
import * as products from './products'
import * as programs from './programs'
import * as progress from './progress'
import * as recipes from './recipes'
import * as referrals from './referrals'
import * as settings from './settings'
import * as sharing from './sharing'
import * as player from './player'
import * as sessionTypes from './sessionTypes'
import * as subscriptions from './subscriptions'
import * as shop from './shop'
import * as tags from './tags'
import * as team from './team'
import * as signUp from './signUp'
import * as teamItems from './teamItems'
import * as videos from './videos'
import * as vouchers from './vouchers'
import * as workouts from './workouts'

// Every area's declarations come together here. The page imports only types from this folder.
export const methods = {
  ...core.methods,
  ...liveSessions.methods,
  ...team.methods,
  ...teamItems.methods,
  ...agendaItems.methods,
  ...appointments.methods,
  ...booking.methods,
  ...calEvents.methods,
  ...cards.methods,
  ...chat.methods,
  ...clientRecord.methods,
  ...community.methods,
  ...accounts.methods,
  ...clients.methods,
  ...dashboard.methods,
  ...documents.methods,
  ...exercises.methods,
  ...foods.methods,
  ...forms.methods,
  ...landing.methods,
  ...leads.methods,
  ...library.methods,
  ...marketList.methods,
  ...newClients.methods,
  ...nutritionEvents.methods,
  ...nutritionGroups.methods,
  ...nutritionPlans.methods,
  ...nutritionPrograms.methods,
  ...payments.methods,
  ...products.methods,
  ...programs.methods,
  ...progress.methods,
  ...recipes.methods,
  ...settings.methods,
  ...sharing.methods,
  ...player.methods,
  ...sessionTypes.methods,
  ...shop.methods,
  ...signUp.methods,
  ...subscriptions.methods,
  ...tags.methods,
  ...videos.methods,
  ...vouchers.methods,
  ...workouts.methods,
  ...academy.methods,
  ...referrals.methods,
  ...club.methods,
}
export const publications = {
  ...core.publications,
  ...agenda.publications,
  ...agendaItems.publications,
  ...appointments.publications,
  ...booking.publications,
  ...calEvents.publications,
  ...chat.publications,
  ...clientRecord.publications,
  ...accounts.publications,
  ...clients.publications,
  ...community.publications,
  ...dashboard.publications,
  ...documents.publications,
  ...exercises.publications,
  ...foods.publications,
  ...forms.publications,
  ...home.publications,
  ...landing.publications,
  ...leads.publications,
  ...library.publications,
  ...nutritionEvents.publications,
  ...nutritionGroups.publications,
  ...nutritionPlans.publications,
  ...nutritionPrograms.publications,
  ...payments.publications,
  ...products.publications,
  ...programs.publications,
  ...progress.publications,
  ...recipes.publications,
  ...referrals.publications,
  ...sharing.publications,
  ...signUp.publications,
  ...player.publications,
  ...sessionTypes.publications,
  ...shop.publications,
  ...subscriptions.publications,
  ...tags.publications,
  ...videos.publications,
  ...vouchers.publications,
  ...workouts.publications,
}

export type Methods = typeof methods
export type MethodName = keyof Methods
export type MethodArgs<N extends MethodName> = Extract<z.input<Methods[N]['args']>, unknown[]>
/** As they reach the server, from whatever version of the page. */
export type CheckedArgs<N extends MethodName> = Extract<z.output<Methods[N]['args']>, unknown[]>
export type MethodResult<N extends MethodName> = z.output<Methods[N]['result']>

export type Publications = typeof publications
export type PublicationName = keyof Publications
export type PublicationArgs<N extends PublicationName> = Extract<z.input<Publications[N]['args']>, unknown[]>
export type PublishedCollection<N extends PublicationName> = Publications[N]['collections'][number]
export type CountName<N extends PublicationName> = Publications[N]['counts'][number]
