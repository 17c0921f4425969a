// Words that stand in stored documents, whatever language the page speaks.

export const TRAINING = 'Entrenamiento'
export const NUTRITION = 'Nutrición'
/** What a client can receive. */
export const SERVICES = [TRAINING, NUTRITION]
export const NO_SERVICE = 'No especificado'
/** In this order, or the word for none. */
export const servicesToStore = (chosen: readonly string[] = []) => {
  const services = SERVICES.filter(service => chosen.includes(service))
  return services.length ? services : [NO_SERVICE]
}

/** The metric that holds the body weight. */
export const BODY_WEIGHT = 'nfdskjnfds83'

/** Tags are carried by name: however it was typed, it is the same tag. */
export const normalTagName = (name: string) => name.trim().toLowerCase()
