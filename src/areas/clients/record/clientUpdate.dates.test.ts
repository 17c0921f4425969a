import { expect, it } from 'vitest'
import type { Client } from '@/both/contract/clients'
import { profileValues, toServerFormat } from './clientUpdate'

const client = (fields: Partial<Client> = {}): Client => ({
  _id: 'ana',
  personalData: { name: 'Ana' },
  subscriptionData: { professionalId: 'laura' },
  ...fields,
})

it('fills all fields of the profile form, and converts changes to the format of the server', () => {
  const archivedAt = new Date(2027, 0, 31, 12)
  const storedClient = client({ tags: ['vip'] })
  storedClient.personalData.birthdate = new Date('1990-02-28')
  storedClient.subscriptionData.archivedAt = archivedAt
  expect(profileValues(storedClient)).toMatchObject({ birthdate: '1990-02-28', tags: ['vip'], archivedAt })
  expect(profileValues(client())).toMatchObject({ birthdate: undefined, tags: [], archivedAt: undefined })

  expect(toServerFormat({ name: ' Ana ', services: [], birthdate: undefined })).toEqual({
    name: 'ANA',
    services: ['No especificado'],
    birthdate: '',
  })
  expect(toServerFormat({ phone: '600' })).toEqual({ phone: '600' })
})
