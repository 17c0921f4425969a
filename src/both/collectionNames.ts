/** The names of the collections in the code, and their names on the server. */
export const SERVER_NAMES = {
  Exercises: 'exercisesGlobal',
  Workouts: 'workouts',
  FilesForClients: 'filesForClients',
  Guests: 'guests',
  Clients: 'clients',
  Messages: 'messages',
  Professionals: 'professionals',
  CalEvents: 'calEvents',
  Food: 'foodBedca',
  NutritionPlans: 'nutritionPlans',
  Leads: 'leads',
  Activity: 'activity',
  ConsentsLog: 'consentsLog',
  Recipes: 'recipes',
  VideoSessions: 'videoSessions',
  LiveSessions: 'liveSessions',
  Addons: 'addons',
  CalEventsProf: 'calEventsProf',
  RecentTasks: 'recentTasks',
  Conversations: 'conversations',
  Programs: 'programs',
  ProgramsNutrition: 'programsNutrition',
  SubscriptionPlans: 'subscriptionPlans',
  ItemsToValidate: 'itemsToValidate',
  Forms: 'forms',
  GroupsPlanNutri: 'groupsPlanNutri',
  CommunityGroups: 'communityGroups',
  CalEventsCommunity: 'calEventsCommunity',
  Tags: 'tags',
  Receipts: 'receipts',
  Notes: 'notes',
  CalEventsNutrition: 'calEventsNutrition',
  EmailRegister: 'emailRegister',
  PrivateEvents: 'privateEvents',
  Reminders: 'reminders',
  ActivityHistory: 'activityHistory',
  SessionTypes: 'sessionTypes',
  Appointments: 'appointments',
} as const

/** The collections of uploaded files. They have the same names in the code and on the server. */
export const FILE_COLLECTIONS = ['Images', 'Documents', 'VoiceNotes'] as const

export type FileCollectionName = (typeof FILE_COLLECTIONS)[number]
export type CollectionName = keyof typeof SERVER_NAMES | FileCollectionName | 'Users'
