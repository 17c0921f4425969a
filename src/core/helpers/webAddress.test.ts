import { expect, it } from 'vitest'
import { webAddress } from './webAddress'

it.each([
  ['https://meet.example.com/a?b=c', 'https://meet.example.com/a?b=c'],
  [' meet.example.com/abc ', 'https://meet.example.com/abc'],
  ['meet.example.com:8443/abc', 'https://meet.example.com:8443/abc'],
  ['HTTP://example.com', 'HTTP://example.com'],
  ['javascript:alert(document.cookie)//example.com', undefined],
  ['data:text/html,<b>a.b</b>', undefined],
  ['mañana te lo paso', undefined],
  ['', undefined],
])('opens %j as %j', (typed, address) => expect(webAddress(typed)).toBe(address))
