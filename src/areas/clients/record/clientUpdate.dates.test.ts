import { expect, it } from 'vitest'
import type { Client } from '@/both/contract/clients'
import { profileValues, writeProfile } from './clientUpdate'

const client = (fields: Partial<Client> = {}): Client => ({
  _id: 'ana',
  personalData: { name: 'Ana' },
  subscriptionData: { professionalId: 'laura' },
  ...fields,
})

it('fills all fields of the profile form, and converts changes to the format of the server', () => {
  const archivedAt = new Date(2027, 0, 31, 12)
  const known = client({ tags: ['vip'] })
  known.personalData.birthdate = new Date('1990-02-28')
  known.subscriptionData.archivedAt = archivedAt
  expect(profileValues(known)).toMatchObject({ birthdate: '1990-02-28', tags: ['vip'], archivedAt })
  expect(profileValues(client())).toMatchObject({ birthdate: undefined, tags: [], archivedAt: undefined })

  expect(writeProfile({ name: ' Ana ', services: [], birthdate: undefined })).toEqual({
    name: 'ANA',
    services: ['No especificado'],
    birthdate: '',
  })
  expect(writeProfile({ phone: '600' })).toEqual({ phone: '600' })
})
