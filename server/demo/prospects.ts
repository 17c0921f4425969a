import { db } from '../store/store'
import { daysFromNow, PROFESSIONAL } from './core'

/** Name, surname, days since the invitation, and days since it was accepted. */
const INVITED = `Olga|Benítez Prado|2|
Kevin|O'Rourke|5|
Rocío|Sanz Molina|24|20
Tomás|Echevarría|60|58`

/** Name, surname, the last step of the sign-up, days since then, and the chosen plan. */
const LEADS = `Marina|Ferrer|email|1|Entrenamiento online
Pau|Riera|gender|2|Entrenamiento online
Sara|Beltrán Cruz|goal|3|Nutrición
Liam|Foster|birthday|5|Runners
Claudia|Nieto|weight|6|Nutrición
Gonzalo|Arias|height|9|Fuerza en 12 semanas
Irene|Pascual|PAR-Q|12|Entrenamiento y nutrición
Daniela|Mora|underpayment|14|Entrenamiento online
Ismael|Haddad|limit_vacancies|21|Runners
Julia|Ramos|underpayment|33|`

const rows = (table: string) => table.split('\n').map(line => line.split('|'))
const mailOf = (name: string) =>
  `${name.normalize('NFD').replace(/\W/g, '').toLowerCase()}.prospect@example.com`

/** Writes open and accepted invitations, and people who have not finished the sign-up. */
export function writeProspects() {
  for (const [name, surname, days, enrolled] of rows(INVITED)) {
    db.Guests.insert({
      type: 'client',
      professionalId: PROFESSIONAL,
      name,
      surname,
      email: mailOf(name!),
      createdAt: daysFromNow(-Number(days)),
      ...(enrolled && { enrolledAt: daysFromNow(-Number(enrolled)) }),
    })
  }
  for (const [name, surname, type, days, plan] of rows(LEADS)) {
    db.Leads.insert({
      professionalId: PROFESSIONAL,
      name,
      surname,
      email: mailOf(name!),
      type,
      createdAt: daysFromNow(-Number(days)),
      ...(plan && { product: { name: plan } }),
    })
  }
}
