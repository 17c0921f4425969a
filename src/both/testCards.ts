/** The test cards that buyers can choose if the server has no key of the card provider. */
export const TEST_CARDS = {
  succeeds: '4242 4242 4242 4242',
  isRefused: '4000 0000 0000 0002',
  /** The card is accepted, but payments fail. */
  staysUnpaid: '4000 0000 0000 0341',
} as const
export type TestCard = keyof typeof TEST_CARDS
export const TEST_CARD_NAMES = Object.keys(TEST_CARDS) as TestCard[]
