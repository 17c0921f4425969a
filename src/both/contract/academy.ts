import { z } from 'zod'
import { done, id, idOf, method, text, type Shape } from './define'

/** A price in euros. Texts have a decimal comma or a decimal point. */
const price = z.union([z.string(), z.number()])

export const lessonShape = z.object({
  nameSession: z.string(),
  descSession: z.string(),
  /** The length of the lesson, such as "00:10:30". */
  timeSess: z.string().optional(),
  prevImg: z.string(),
  /** The id of the embedded form that shows the lesson. Only sent to users who may open the lesson. */
  url: z.string().optional(),
  /** The title of the iframe that shows the lesson. */
  title: z.string(),
})
export type Lesson = Shape<typeof lessonShape>

export const courseShape = z.object({
  _id: id,
  /** The name of the course, such as "Módulo IV". The courses are sorted by their names. */
  name: z.string(),
  descShort: z.string(),
  /** The subjects of the course. */
  descLong: z.array(z.string()),
  owner: z.string(),
  prevImg: z.string(),
  valoration: z.union([z.string(), z.number()]),
  numValorations: z.number(),
  finalPrice: price,
  firstPrice: price,
  sessions: z.array(lessonShape),
})
export type Course = Shape<typeof courseShape>

export const methods = {
  getAllCourses: method('team', [], z.array(courseShape)),
  /** Starts the purchase of a course, or of "all" courses. Returns the id of the checkout at the card provider. */
  createCheckoutSessionAcademy: method('team', [text(64)], id),
  /** Marks a lesson as completed. Arguments: the `url` of the lesson, and the caller's professional id. */
  completeVideo: method('team', [text(200), idOf('Professionals')], done),
}
