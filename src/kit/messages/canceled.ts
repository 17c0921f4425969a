/**
 * Thrown when the user cancels a question that was asked during an action. Nothing has failed, and no error is shown.
 */
export class Canceled extends Error {}
