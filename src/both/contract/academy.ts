import { z } from 'zod'
import { done, id, idOf, method, text, type Shape } from './define'

/** As typed, with a comma or a point; in euros. */
const price = z.union([z.string(), z.number()])

export const lessonShape = z.object({
  nameSession: z.string(),
  descSession: z.string(),
  /** Hours, minutes and seconds: "00:10:30". */
  timeSess: z.string().optional(),
  prevImg: z.string(),
  /** The form that is the lesson's content, and what it is completed by: only for who may open the lesson. */
  url: z.string().optional(),
  /** Properties of the form's frame. */
  title: z.string(),
})
export type Lesson = Shape<typeof lessonShape>

export const courseShape = z.object({
  _id: id,
  /** "Módulo IV": the courses are ordered by it. */
  name: z.string(),
  descShort: z.string(),
  /** What the course teaches. */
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
  /** Of a course, or of "all". Gives the id of the checkout at the card provider. */
  createCheckoutSessionAcademy: method('team', [text(64)], id),
  completeVideo: method('team', [text(200), idOf('Professionals')], done),
}
