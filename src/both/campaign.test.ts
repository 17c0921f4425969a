import { expect, it } from 'vitest'
import { campaignOf } from './campaign'

it.each([
  ['https://example.com/a?utm_source=mail&utm_medium=&ref=X', { utm_source: 'mail' }],
  ['https://example.com/a?ref=X', undefined],
  ['', undefined],
])('reads the campaign of %j', (address, campaign) => expect(campaignOf(address)).toEqual(campaign))
