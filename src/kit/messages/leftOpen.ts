/** Thrown where a question on the way to a deed was left: nothing has failed, and nothing was done. */
export class LeftOpen extends Error {}
