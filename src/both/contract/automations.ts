import { z } from 'zod'
import { idOf, keyOf, list, moment, text, type Shape } from './define'
import { sessionTypeCopy } from './sessionTypes'
import { GENERATEDBY, voucherContent } from './vouchers'

const element = <const T extends string, S extends z.ZodRawShape>(type: T, fields: S) =>
  z.object({ id: text(100).optional(), type: z.literal(type), ...fields })

/**
 * The id of a nutrition plan, or of a group of plans. Older automations contain the name of the group instead, as the
 * form has shown it: "Grupo - Core plan".
 */
const nutrition = idOf('NutritionPlans')
  .or(keyOf('GroupsPlanNutri', '_id', 300))
  .or(text(300).regex(/-/))

/** A number, or a text as the user has typed it. */
const typedNumber = z.union([text(20), z.number()])
const startDate = text(40)

/** An automation of a plan, an add-on or a tag. It runs when a client buys the product or gets the tag. */
export const automationShape = z.discriminatedUnion('type', [
  element('iniChat', { message: text() }),
  element('clientTags', {
    tags: list(keyOf('Tags', 'name', 100), 100),
    overWriteTags: z.boolean().optional(),
  }),
  element('collaborator', { collaboratorId: list(idOf('Professionals'), 100) }),
  element('autoForm', { formId: list(idOf('Forms'), 100) }),
  element('workoutProgram', { programId: idOf('Programs'), startDate }),
  element('groupNutrition', { groupId: list(nutrition, 100) }),
  element('limitChat', { numLimitChat: typedNumber }),
  element('initiatePlan', { startDate, dayStart: typedNumber.optional() }),
  element('archiveClient', { days: typedNumber }),
  element('clientServices', { services: list(text(40), 3) }),
  element('sessionsBonus', {
    ...voucherContent.shape,
    categorySession: list(sessionTypeCopy, 200).optional(),
    // The server adds these fields.
    title: text(200).optional(),
    generatedBy: z.enum(GENERATEDBY).optional(),
    createdAt: moment.optional(),
    visibleToClients: z.boolean().optional(),
  }),
])
export type Automation = Shape<typeof automationShape>
export type AutomationType = Automation['type']
export type AutomationOf<T extends AutomationType> = Extract<Automation, { type: T }>
