/** A woman and a man in each line. Some names are long or have accents, as real names do. */
const NAMES = `María García López|James Whitfield
Lucía Fernández Ortega|Íñigo Etxeberria
Charlotte O'Connor|Álvaro Muñoz
Sofía Jiménez Núñez|Oliver Bennett
Begoña Ibáñez|Mateo Ruiz
Emily Thornton-Hughes|Hugo Peña
María de los Ángeles Fernández de Córdoba y Álvarez de Toledo|George Ashworth
Ainhoa Zubizarreta|Martín Castaño
Zoë Kingsley|Pablo Domínguez
Inés Vázquez Figueroa|Thomas Hargreaves
Valentina Rojas|Andrés Güell
Isla MacDonald|Jorge Santos
Carmen del Río Santamaría|Harry Webb
Elena Prieto|Óscar Marín
Amelia Clarke|Joaquín Sáez
Grace Pemberton|Iván Cortés
Raquel Gallego|Noah Sinclair
Patricia Montero|Xoán Couto
Freya Lindqvist|Daniel Cano
Alba Serrano|William Fairbanks
Mónica Lozano|Rubén Ibarra
Núria Casals i Vila|Sergio Bermúdez
Marta Esteban|Leo Marchetti
Cristina Vidal|Samuel Adeyemi
Paula Rincón|Adrián Soler
Jessica Dunmore|Félix Carrasco
Nerea Aguirre|Guillermo Pastor
Alice Wainwright|Benjamin Cole
Rosa Quintana|Tom Price
Yolanda Crespo|Luis Herrero`

export const people = NAMES.split(/[|\n]/).map((fullName, index) => {
  const [, name, surname] = /^(María de los Ángeles|\S+) (.+)$/.exec(fullName)!
  const plain = fullName.normalize('NFD').replace(/[^a-zA-Z ]/g, '')
  const [first, second] = plain.toLowerCase().split(' ')
  const gender = index % 2 ? 'male' : 'female'
  return { name: name!, surname: surname!, email: `${first}.${second}@example.com`, gender }
})
