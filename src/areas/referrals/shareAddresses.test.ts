import { expect, test } from 'vitest'
import { shareAddresses } from './shareAddresses'

test('encodes special characters in links and texts', () => {
  const link = 'https://app.example.com/acceso-usuarios-plataforma?ref=A%26B'
  const texts = { text: 'Tú & yo #1. Ven. Ya: ', textNoEmoji: 'Tú & yo', invitation: ' te invita' }
  const addresses = shareAddresses({ link, name: 'Ana', ...texts })
  const valueIn = (service: keyof typeof addresses, key: string) =>
    new URL(addresses[service]).searchParams.get(key)
  expect(valueIn('whatsapp', 'text')).toBe(`Tú & yo #1. Ven. Ya: ${link}`)
  expect(valueIn('linkedin', 'url')).toBe(link)
  expect(valueIn('facebook', 'u')).toBe(link)
  expect(valueIn('gmail', 'su')).toBe('Ana te invita')
  expect(valueIn('gmail', 'body')).toBe(`Tú & yo #1. \n\n Ven\n\n${link}`)
})
