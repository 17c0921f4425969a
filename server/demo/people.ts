/** Names and surnames as they turn up in life: accents, long ones, several scripts of the same habit. */
const NAMES = `María García López|James Whitfield|Lucía Fernández Ortega|Íñigo Etxeberria|Charlotte O'Connor
Álvaro Muñoz|Sofía Jiménez Núñez|Oliver Bennett|Begoña Ibáñez|Núria Puigdemont i Casals
Mateo Ruiz|Emily Thornton-Hughes|Hugo Peña|Carmen del Río Santamaría|George Ashworth
Ainhoa Zubizarreta|Martín Castaño|Zoë Kingsley|Pablo Domínguez|Inés Vázquez Figueroa
Thomas Hargreaves|Valentina Rojas|Andrés Güell|Isla MacDonald|Jorge Santos
María de los Ángeles Fernández de Córdoba y Álvarez de Toledo|Harry Webb|Elena Prieto|Óscar Marín|Amelia Clarke
Joaquín Sáez|Grace Pemberton|Raquel Gallego|Iván Cortés|Noah Sinclair
Patricia Montero|Xoán Couto|Freya Lindqvist|Daniel Cano|Alba Serrano
William Fairbanks|Mónica Lozano|Rubén Ibarra|Poppy Atkinson|Sergio Bermúdez
Marta Esteban|Leo Marchetti|Cristina Vidal|Samuel Adeyemi|Paula Rincón
Adrián Soler|Jessica Dunmore|Nerea Aguirre|Félix Carrasco|Alice Wainwright
Guillermo Pastor|Rosa Quintana|Benjamin Cole|Yolanda Crespo|Ona Ferrer`

/** The first word is the name, but for the names that are made of several. */
export const people = NAMES.split(/[|\n]/).map(fullName => {
  const [, name, surname] = /^(María de los Ángeles|\S+) (.+)$/.exec(fullName)!
  const plain = fullName.normalize('NFD').replace(/[^a-zA-Z ]/g, '')
  const [first, second] = plain.toLowerCase().split(' ')
  return { name: name!, surname: surname!, email: `${first}.${second}@example.com` }
})
