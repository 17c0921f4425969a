// These texts are stored in documents. They are the same in every language of the page.

export const TRAINING = 'Entrenamiento'
export const NUTRITION = 'Nutrición'
/** The services for clients. */
export const SERVICES = [TRAINING, NUTRITION]
export const NO_SERVICE = 'No especificado'
export const servicesToStore = (chosen: readonly string[] = []) => {
  const services = SERVICES.filter(service => chosen.includes(service))
  return services.length ? services : [NO_SERVICE]
}

/** The id of the metric for body weight. */
export const BODY_WEIGHT = 'nfdskjnfds83'

/**
 * Converts the name of a tag to its stored form. Tags are identified by their names, in which upper case and outer
 * spaces make no difference.
 */
export const normalTagName = (name: string) => name.trim().toLowerCase()
