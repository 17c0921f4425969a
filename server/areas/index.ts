import * as academy from './academy/academy'
import * as accounts from './accounts/accounts'
import * as accountAddresses from './accounts/addresses'
import * as accountsPassword from './accounts/newPassword'
import * as accountsOnboarding from './accounts/onboarding'
import * as ownAccount from './accounts/ownAccount'
import * as signedIn from './accounts/signedIn'
import * as accountsSignUp from './accounts/signUp'
import * as history from './agenda/history'
import * as calendars from './agenda/calendars'
import * as meetingAccount from './agenda/meetingAccount'
import * as liveSessions from './agenda/liveSessions'
import * as teamItems from './agenda/teamItems'
import * as itemPeople from './agenda/people'
import * as takePart from './agenda/takePart'
import * as booking from './booking/booking'
import * as offers from './booking/offers'
import * as bookableSessions from './booking/sessions'
import * as calEvents from './calendar/calEvents'
import * as nutritionEvents from './calendar/nutritionEvents'
import * as chat from './chat/chat'
import * as clientRecord from './clients/clientRecord'
import * as clients from './clients/clients'
import * as leads from './clients/leads'
import * as newClients from './clients/newClients'
import * as notes from './clients/notes'
import * as tags from './clients/tags'
import * as club from './club/club'
import * as dashboard from './dashboard/dashboard'
import * as documents from './documents/documents'
import * as exercises from './exercises/exercises'
import * as exerciseHistory from './exercises/history'
import * as feed from './groups/feed'
import * as groups from './groups/groups'
import * as posts from './groups/posts'
import * as groupResults from './groups/results'
import * as foods from './foods/foods'
import * as forms from './forms/forms'
import * as home from './home/home'
import * as brand from './landing/brand'
import * as landing from './landing/landing'
import * as library from './library/library'
import * as clientPlans from './nutrition/clientPlanCalls'
import * as nutritionGroups from './nutrition/groups'
import * as marketList from './nutrition/marketList'
import * as nutritionPlans from './nutrition/plans'
import * as nutritionPrograms from './nutrition/programs'
import * as addons from './products/addons'
import * as coupons from './products/coupons'
import * as plans from './products/plans'
import * as groupPrograms from './programs/groupPrograms'
import * as programs from './programs/programs'
import * as givers from './sharing/givers'
import * as sharing from './sharing/giving'
import * as progress from './progress/progress'
import * as results from './player/results'
import * as recipes from './recipes/recipes'
import * as referrals from './referrals/referrals'
import * as sessionTypes from './session-types/sessionTypes'
import * as subscriptions from './subscriptions/subscriptions'
import * as subscriptionCoupons from './subscriptions/coupons'
import * as planStarts from './subscriptions/serviceStart'
import * as businessPreferences from './settings/preferences'
import * as businessProfile from './settings/profile'
import * as marketing from './settings/marketing'
import * as ownMeasures from './settings/measures'
import * as teamReport from './settings/report'
import * as signUp from './sign-up/signUp'
import * as signUpLeads from './sign-up/leads'
import * as buying from './shop/buying'
import * as offeredProducts from './shop/offers'
import * as team from './team/team'
import * as videos from './videos/videos'
import * as vouchers from './vouchers/vouchers'
import * as laterWorkouts from './workouts/laterWorkouts'
import * as workouts from './workouts/workouts'
import type { MethodTable } from '../connection/methods'
import type { PublicationTable } from '../connection/publications'
import * as cardSetups from './payments/cardSetups'
import * as invoices from './payments/invoices'
import * as movements from './payments/movements'
import * as receipts from './payments/receipts'

// No calls: they say what is done when something falls due, or is given to clients.
import './agenda/sessionChanges'
import './agenda/startNotices'
import './documents/giving'
import './forms/giving'
import './nutrition/giving'
import './programs/giving'
import './programs/whatFollows'
import './settings/clientNotices'
import './workouts/giving'

// Every area's methods and publications come together here; one that the contract names and no area holds
// does not compile.
export const methods: MethodTable = {
  ...accounts.methods,
  ...accountsSignUp.methods,
  ...accountAddresses.methods,
  ...accountsPassword.methods,
  ...accountsOnboarding.methods,
  ...ownAccount.methods,
  ...signedIn.methods,
  ...subscriptions.methods,
  ...subscriptionCoupons.methods,
  ...planStarts.methods,
  ...calEvents.methods,
  ...nutritionEvents.methods,
  ...meetingAccount.methods,
  ...liveSessions.methods,
  ...team.methods,
  ...teamItems.methods,
  ...takePart.methods,
  ...booking.methods,
  ...offers.methods,
  ...chat.methods,
  ...clientRecord.methods,
  ...feed.methods,
  ...groups.methods,
  ...groupPrograms.methods,
  ...groupResults.methods,
  ...notes.methods,
  ...clients.methods,
  ...dashboard.methods,
  ...documents.methods,
  ...exercises.methods,
  ...exerciseHistory.methods,
  ...foods.methods,
  ...forms.methods,
  ...landing.methods,
  ...leads.methods,
  ...library.methods,
  ...newClients.methods,
  ...clientPlans.methods,
  ...nutritionGroups.methods,
  ...marketList.methods,
  ...nutritionPlans.methods,
  ...nutritionPrograms.methods,
  ...cardSetups.methods,
  ...invoices.methods,
  ...movements.methods,
  ...receipts.methods,
  ...addons.methods,
  ...coupons.methods,
  ...plans.methods,
  ...programs.methods,
  ...businessPreferences.methods,
  ...businessProfile.methods,
  ...marketing.methods,
  ...ownMeasures.methods,
  ...teamReport.methods,
  ...givers.methods,
  ...sharing.methods,
  ...progress.methods,
  ...recipes.methods,
  ...results.methods,
  ...sessionTypes.methods,
  ...buying.methods,
  ...signUp.methods,
  ...signUpLeads.methods,
  ...tags.methods,
  ...videos.methods,
  ...vouchers.methods,
  ...workouts.methods,
  ...laterWorkouts.methods,
  ...academy.methods,
  ...referrals.methods,
  ...club.methods,
}
export const publications: PublicationTable = {
  ...accountsSignUp.publications,
  ...signedIn.publications,
  ...clientRecord.publications,
  ...brand.publications,
  ...subscriptions.publications,
  ...history.publications,
  ...calendars.publications,
  ...itemPeople.publications,
  ...bookableSessions.publications,
  ...offers.publications,
  ...calEvents.publications,
  ...nutritionEvents.publications,
  ...chat.publications,
  ...notes.publications,
  ...clientPlans.publications,
  ...nutritionGroups.publications,
  ...nutritionPlans.publications,
  ...nutritionPrograms.publications,
  ...receipts.publications,
  ...addons.publications,
  ...plans.publications,
  ...programs.publications,
  ...sharing.publications,
  ...signUp.publications,
  ...progress.publications,
  ...recipes.publications,
  ...referrals.publications,
  ...feed.publications,
  ...groups.publications,
  ...posts.publications,
  ...results.publications,
  ...sessionTypes.publications,
  ...offeredProducts.publications,
  ...tags.publications,
  ...videos.publications,
  ...vouchers.publications,
  ...workouts.publications,
  ...clients.publications,
  ...dashboard.publications,
  ...documents.publications,
  ...exercises.publications,
  ...foods.publications,
  ...forms.publications,
  ...home.publications,
  ...landing.publications,
  ...leads.publications,
  ...library.publications,
}
