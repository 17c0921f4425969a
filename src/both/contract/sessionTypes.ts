import { z } from 'zod'
import { MAX_NAME_LENGTH, TYPE_COLORS } from '../sessionTypeRules'
import { addedLater, done, idOf, referenceId, method, publication, text, type Shape } from './define'
import { itemFields, localText } from './library'

const colorNumber = z.int().min(1).max(TYPE_COLORS.length)

export const sessionTypeShape = z.looseObject({
  _id: idOf('SessionTypes'),
  name: localText,
  /** "type-custom_1" to "type-custom_9". */
  color: z.string(),
  /**
   * Whether a future session, a program, an offer or a voucher has this type. Only sent to the page of session types.
   */
  inUse: z.boolean().optional(),
  ...itemFields,
})
export type SessionType = Shape<typeof sessionTypeShape>

/** The copy of a session type that sessions, offers and vouchers contain. Pages look up the present color by the id. */
export const sessionTypeCopy = z.object({ _id: referenceId, name: localText, color: text(40).optional() })
export type SessionTypeCopy = Shape<typeof sessionTypeCopy>

const named = z.object({ _id: idOf('SessionTypes') })

export const methods = {
  /** Creates a session type with the same name in all languages. */
  addSessionType: method(
    'owner',
    [
      z.object({
        name: z.record(text(10), text(MAX_NAME_LENGTH)),
        color: z.templateLiteral(['type-custom_', colorNumber]),
      }),
    ],
    sessionTypeShape,
  ),
  /** The last argument is the color before the edit. */
  updateSessionTypeColor: method(
    'owner',
    [z.object({ _sessionTypeId: idOf('SessionTypes'), _colorId: colorNumber }), addedLater(text(100))],
    done,
  ),
  deleteSessionType: method('owner', [idOf('SessionTypes')], done),
  /** Replaces a session type by another one in future sessions, programs, offers and vouchers. */
  updateFutureSessionTypes: method(
    'owner',
    [z.object({ _oldSessionType: named, _newSessionType: named })],
    done,
  ),
}

export const publications = {
  /** The session types of the caller's business. */
  getAllSessionTypes: publication('signedIn', [], ['SessionTypes']),
  /** One page of the session types, newest first. Also sends the number of all matches, and the number of all types. */
  getAllSessionTypesProfessional: publication(
    'owner',
    [
      z.object({
        _str: text(100).optional(),
        _toSkip: z.int().min(0),
        _limit: z.int().min(1).max(100),
      }),
    ],
    ['SessionTypes'],
    ['sessionTypesAllCount', 'sessionTypesTotal'],
  ),
}
