import type { Who } from '@/both/contract/define'
import type { Permission } from '@/both/permissions'

/** Who may open a route. Other users are redirected to their home page, and visitors to the sign-in. */
export type Audience = Exclude<Who, Permission>

/**
 * All routes by name, with their path and who may open them. Do not change paths that are used outside the application,
 * such as in emails and links on other sites.
 */
export const ROUTES = {
  // Signing in and up
  loginTralo: ['/acceso-profesionales', 'anyone'],
  loginClientsTralo: ['/acceso', 'anyone'],
  forgotPwdTralo: ['/recuperar-contrasena', 'anyone'],
  resetPassword: ['/nueva-contrasena/:token', 'anyone'],
  confirmEmail: ['/correo/:token', 'anyone'],
  register: ['/register', 'anyone'],
  registerPlatform: ['/acceso-usuarios-plataforma', 'anyone'],
  invitationCollaborators: ['/invitacion/:id', 'anyone'],
  completeProfileProfessionals: ['/completar-perfil-profesional', 'owner'],
  completeProfileProfessionalsHeavy: ['/completar-perfil', 'owner'],

  // The clients of the team
  clients: ['/clientes', 'team'],
  clientTags: ['/clientes/etiquetas', 'owner'],
  leads: ['/clientes/leads', 'owner'],
  groups: ['/clientes/grupos', 'team'],
  professionalGroupView: ['/clientes/grupos/:groupId', 'team'],
  clientInformation: ['/clientes/:clientId/informacion', 'team'],
  clientPlanification: ['/clientes/:clientId/planificacion', 'team'],
  clientNutrition: ['/clientes/:clientId/nutricion', 'team'],
  clientNutritionNew: ['/clientes/:clientId/nutricion/nueva', 'team'],
  clientNutritionProgram: ['/clientes/:clientId/nutricion/planes', 'team'],
  clientEvolution: ['/clientes/:clientId/evolucion', 'team'],
  clientDocuments: ['/clientes/:clientId/documentos', 'team'],
  clientDocumentsGiveAccess: ['/clientes/:clientId/documentos/acceso', 'team'],
  completeWorkoutProfessional: ['/clientes/:clientId/entrenamiento/:calEventId', 'team'],

  // Home page, agenda, team and profile of the trainers
  dashboardProfessional: ['/inicio-profesional', 'team'],
  professionalMore: ['/mas-profesional', 'team'],
  team: ['/equipo', 'owner'],
  activityHistory: ['/agenda/actividad', 'team'],
  agenda: ['/agenda', 'team'],
  scheduleProfessional: ['/agenda/dia', 'team'],
  createEvent: ['/agenda/crear/:type', 'team'],
  sessionsView: ['/agenda/sesiones', 'team'],
  sessionTypes: ['/agenda/tipos-de-sesion', 'owner'],
  appointments: ['/agenda/citas', 'team'],
  createAppointment: ['/agenda/citas/crear', 'team'],
  liveSessions: ['/agenda/sesiones-en-vivo', 'team'],
  editProfileProfessional: ['/perfil-profesional', 'team'],
  landingCustom: ['/mi-web', 'owner'],

  // Library
  libraryExercises: ['/biblioteca/ejercicios', 'team'],
  libraryWorkouts: ['/biblioteca/entrenamientos', 'team'],
  libraryWorkoutsView: ['/biblioteca/entrenamientos/:workoutId', 'team'],
  libraryVideoSessions: ['/biblioteca/videos', 'team'],
  libraryNutrition: ['/biblioteca/nutricion', 'team'],
  libraryFood: ['/biblioteca/alimentos', 'team'],
  libraryRecipes: ['/biblioteca/recetas', 'team'],
  librarygroupNutritionPlan: ['/biblioteca/grupos-de-planes', 'team'],
  libraryPrograms: ['/biblioteca/programas', 'team'],
  libraryProgramsView: ['/biblioteca/programas/:programId', 'team'],
  libraryNutriPrograms: ['/biblioteca/programas-de-nutricion', 'team'],
  libraryProgramsNutritionView: ['/biblioteca/programas-de-nutricion/:programId', 'team'],
  libraryDocuments: ['/biblioteca/documentos', 'team'],
  libraryDocumentsView: ['/biblioteca/documentos/:docId', 'team'],
  libraryEx: ['/biblioteca/ex/:docId', 'team'],
  libraryInitialForm: ['/biblioteca/formularios', 'team'],
  libraryValidate: ['/biblioteca/validar', 'team'],

  // Payments
  paymentsHome: ['/pagos', 'owner'],
  paymentsSales: ['/pagos/ventas', 'owner'],
  paymentsPlans: ['/pagos/planes', 'owner'],
  paymentsAddons: ['/pagos/productos', 'owner'],
  paymentsCoupons: ['/pagos/cupones', 'owner'],
  paymentsInvoices: ['/pagos/facturas', 'owner'],
  paymentsPayouts: ['/pagos/transferencias', 'owner'],
  paymentsHelp: ['/pagos/ayuda', 'owner'],
  traloPay: ['/pagos/cuenta', 'owner'],
  traloPaySummary: ['/pagos/resumen', 'owner'],
  externalPays: ['/pagos/externos', 'owner'],
  openReceipt: ['/recibo/:id', 'team'],

  // Chat
  // Two addresses of the same screen.
  chat: ['/chat', 'signedIn'],
  Chat: ['/chat/cliente', 'signedIn'],

  // Screens for clients
  dashboardClient: ['/inicio', 'client'],
  dashboardClientPast: ['/inicio/anteriores', 'client'],
  scheduleClient: ['/calendario', 'client'],
  clientMore: ['/mas', 'client'],
  clientGroups: ['/mis-grupos', 'client'],
  clientGroupView: ['/mis-grupos/:groupId', 'client'],
  editProfile: ['/editar-perfil', 'client'],
  manageSubscriptionByClient: ['/mi-suscripcion', 'client'],
  viewHistorySessionVouchers: ['/bonos', 'client'],
  upgradeShop: ['/upgrade-shop', 'client'],
  viewPlans: ['/planes', 'client'],
  viewAddons: ['/productos', 'client'],
  viewPurchasedAddons: ['/productos/comprados', 'client'],
  bookSessions: ['/reservar', 'client'],
  appointmentViewClient: ['/reservar/citas/:appointmentId', 'client'],
  liveSessionViewClient: ['/sesion', 'client'],
  workoutView: ['/entrenamiento', 'client'],
  cardioView: ['/cardio', 'client'],
  newCustomEventClient: ['/actividad/nueva', 'client'],
  viewCustomEventClient: ['/actividad/:calEventId', 'client'],
  metrics: ['/metricas', 'client'],
  newStats: ['/metricas/nuevas', 'client'],
  viewPhotos: ['/fotos', 'client'],
  newPhotos: ['/fotos/nuevas', 'client'],
  viewPhotoFull: ['/fotos/grande', 'client'],
  nutrition: ['/nutricion', 'client'],
  nutritionPlan: ['/nutricion/plan', 'client'],
  nutritionCalendar: ['/nutricion/calendario', 'client'],
  recipeBook: ['/recetas', 'client'],
  recipeView: ['/recetas/:recipeId', 'client'],
  completeInitialForm: ['/formularios/inicial', 'client'],
  /** `formId` is the `id` of the client's copy of the form. */
  completeOtherForm: ['/formularios/:formId', 'client'],
  viewDocuments: ['/documentos', 'client'],
  videoSessionsForClient: ['/videos', 'client'],
  videoSessionsForClientView: ['/videos/:videoSessionId', 'client'],
  videoSessionView: ['/video', 'client'],
  politicaDeCancelaciónCiente: ['/politica-de-cancelacion', 'client'],

  // Academy, club and referrals
  referrals: ['/referidos', 'owner'],
  referralDashboard: ['/referidos/:refCode', 'anyone'],
  traloAcademyHome: ['/academy-home', 'team'],
  traloAcademyDetail: ['/academy-home/detail', 'team'],
  traloAcademyCourse: ['/academy-home/curso', 'team'],
  traloAcademyPack: ['/academy-home/pack', 'team'],
  courseCheckoutCompleted: ['/academy-home/compra-realizada', 'team'],
  traloClubHome: ['/club', 'owner'],
  traloClubTerms: ['/club/condiciones', 'owner'],

  // Public pages
  termsConditions: ['/terminos-y-condiciones-cliente', 'anyone'],
  privacyPolicy: ['/politica-de-privacidad', 'anyone'],
  cookiesPolicy: ['/politica-de-cookies', 'anyone'],
  downloadApp: ['/descargar-app', 'anyone'],
  errorLinkProduct: ['/enlace-no-valido', 'anyone'],
  checkout: ['/checkout-form/:subdomain', 'anyone'],
  checkoutPay: ['/checkout-pay/:subdomain', 'anyone'],
  checkoutPayAddon: ['/checkout-pay-addon/:subdomain', 'anyone'],
  checkoutCompleted: ['/checkout-completed/:subdomain', 'anyone'],
  checkoutNoVacancies: ['/checkout-no-vacancies/:subdomain', 'anyone'],
  changeSubscribe: ['/change-sub/:subdomain', 'anyone'],
  landingTrainers: ['/:subdomain/landing', 'anyone'],
  designSystem: ['/design-system', 'anyone'],
  styleResources: ['/design-system/recursos', 'anyone'],
} as const satisfies Record<string, readonly [path: string, audience: Audience]>

export type RouteName = keyof typeof ROUTES
