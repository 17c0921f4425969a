import { expect, test } from 'vitest'
import { nickNameOf } from './ownProfile'

test.each([
  ['Ana', 'García', '', 'Ana G.'],
  ['Ana', ' ', '', 'Ana'],
  ['Ana', 'García', 'La jefa', 'La jefa'],
  ['María de la Concepción', 'García', '', 'María de la Concepción G'],
  ['María de los Ángeles Ruiz Soto', 'García', '', 'María de los Ángeles Rui'],
])('names %s %s with the nickname "%s" as "%s" to other clients', (name, surname, nickName, shown) => {
  expect(nickNameOf({ name, surname, nickName })).toBe(shown)
})
