// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import type { Plan } from '@/both/contract/products'
import { checkoutPath, servicesOfLink } from '@/both/checkoutLink'
import { changeWay, emptyValues, isComplete, planText, tagsToGive } from './newClientWays'

it('is complete when all fields that the chosen way requires are filled in', () => {
  const person = { email: 'a@example.com', name: 'Ana', surname: 'Ruiz' }
  const cases = [
    [emptyValues(), false],
    [emptyValues('sendLink'), true],
    [emptyValues('noInvitation'), false],
    [{ ...emptyValues('sendInvitation'), ...person }, true],
    [{ ...emptyValues('sendInvitation'), ...person, surname: ' ' }, false],
    [{ ...emptyValues('sendPlan'), ...person }, false],
    [{ ...emptyValues('sendPlan'), ...person, plan: 'one' }, true],
  ] as const
  for (const [values, expected] of cases) expect(isComplete(values)).toBe(expected)
})

it('keeps a chosen tag when the user chooses another way, but does not give it to clients who are offered a plan', () => {
  const values = { ...emptyValues('noInvitation'), name: 'Ana', tags: ['online'], services: ['Nutrición'] }
  const offer = changeWay(values, 'sendPlan')
  expect(tagsToGive(offer)).toEqual([])
  const invitation = changeWay(offer, 'sendInvitation')
  expect(invitation).toMatchObject({ name: '', tags: ['online'], services: ['Nutrición'] })
  expect(tagsToGive(invitation)).toEqual(['online'])
})

it('shows the price of a plan and how often it is paid', () => {
  const plan = { name: 'Runners', price: 39.9, currency: 'chf' } as Plan
  expect(planText({ ...plan, frecuency: '1' })).toBe('Runners -- 39,90\u00a0CHF modals.newclient.EACHMONTHS')
  expect(planText({ ...plan, frecuency: 3 })).toBe(
    'Runners -- 39,90\u00a0CHF landingpage.EACH 3 landingpage.MONTHS',
  )
})

it('adds tags and services to the sign-up link, and reads the services from it', () => {
  expect(checkoutPath('demo', { product: 'invitation' })).toBe('/checkout-form/demo?product=invitation')
  const path = checkoutPath('demo', { product: 'invitation', tags: ['a&b'], services: ['Nutrición'] })
  expect(new URLSearchParams(path.split('?')[1]).get('tags[0]')).toBe('a&b')
  expect(servicesOfLink(`https://example.com${path}`)).toEqual(['Nutrición'])
  expect(servicesOfLink('https://example.com/?services[0]=Everything')).toEqual([])
  expect(servicesOfLink('nonsense')).toEqual([])
})
