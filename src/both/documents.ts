import type { FileCollectionName } from './collectionNames'
import type { Guest } from './contract/accounts'
import type { CalEvent } from './contract/calEvents'
import type { CalEventNutrition } from './contract/nutritionEvents'
import type { Conversation, Message } from './contract/chat'
import type { LiveSession } from './contract/liveSessions'
import type { CalEventProf, PrivateEvent, Reminder } from './contract/teamItems'
import type { Appointment } from './contract/appointments'
import type { SessionActivity } from './contract/agendaItems'
import type { Client } from './contract/clients'
import type { CommunityGroup, CommunityPost } from './contract/community'
import type { FileDocument, Professional, User } from './contract/core'
import type { LibraryDocument } from './contract/documents'
import type { Exercise } from './contract/exercises'
import type { Food } from './contract/foods'
import type { Form } from './contract/forms'
import type { Lead } from './contract/leads'
import type { ItemToValidate } from './contract/library'
import type { NutritionGroup } from './contract/nutritionGroups'
import type { NutritionPlan } from './contract/nutritionPlans'
import type { NutritionProgram } from './contract/nutritionPrograms'
import type { Receipt } from './contract/payments'
import type { Addon, Plan } from './contract/products'
import type { Program } from './contract/programs'
import type { Recipe } from './contract/recipes'
import type { RecentTask } from './contract/progress'
import type { SessionType } from './contract/sessionTypes'
import type { Tag } from './contract/tags'
import type { VideoSession } from './contract/videos'
import type { Workout } from './contract/workouts'

/** A document whose fields are not declared. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type AnyDocument = { _id: string; [field: string]: any }

/** The document type of each collection. */
interface Declared extends Record<FileCollectionName, FileDocument> {
  ActivityHistory: SessionActivity
  Addons: Addon
  Appointments: Appointment
  CalEvents: CalEvent
  CalEventsNutrition: CalEventNutrition
  CalEventsCommunity: CommunityPost
  CalEventsProf: CalEventProf
  Clients: Client
  CommunityGroups: CommunityGroup
  Conversations: Conversation
  Exercises: Exercise
  FilesForClients: LibraryDocument
  Food: Food
  Forms: Form
  GroupsPlanNutri: NutritionGroup
  Guests: Guest
  ItemsToValidate: ItemToValidate
  Leads: Lead
  LiveSessions: LiveSession
  Messages: Message
  NutritionPlans: NutritionPlan
  PrivateEvents: PrivateEvent
  Professionals: Professional
  Programs: Program
  ProgramsNutrition: NutritionProgram
  Receipts: Receipt
  RecentTasks: RecentTask
  Recipes: Recipe
  Reminders: Reminder
  SessionTypes: SessionType
  SubscriptionPlans: Plan
  Tags: Tag
  Users: User
  VideoSessions: VideoSession
  Workouts: Workout
}

export type DocumentOf<Name extends string> = Name extends keyof Declared ? Declared[Name] : AnyDocument
