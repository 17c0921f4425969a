import type { LibraryDocument } from '@/both/contract/documents'
import { storeFile } from '../http/files'
import { pdfOf } from '../areas/payments/pdf'
import { db } from '../store/store'
import { CLIENT, COLLABORATORS, daysFromNow, PROFESSIONAL } from './core'

type Sample = [
  name: string,
  file: string,
  visibleAllClients: LibraryDocument['visibleAllClients'],
  description?: string,
]

const DOCUMENTS: Sample[] = [
  ['Guía de bienvenida', 'bienvenida.pdf', true, 'Cómo funciona la app, cómo escribirme y qué esperar.'],
  ['Normas del centro', 'normas.pdf', true],
  ['Lista de la compra para toda la familia', 'compra.pdf', ['pérdida de peso', 'online']],
  ['Ejercicios para el suelo pélvico después del parto, semanas 1 a 12', 'suelo-pelvico.pdf', false],
  ['Informe de la pisada', 'pisada.pdf', false, 'Del estudio del 12 de mayo.'],
  ['Plan de 12 semanas', 'plan.txt', false],
]

/**
 * Adds documents for all clients, for clients with certain tags and for a single client, and one that waits for
 * approval.
 */
export async function addDocuments() {
  const meta = { type: 'document', professionalId: PROFESSIONAL }
  const store = async (name: string, file: string) => {
    const isPdf = file.endsWith('.pdf')
    const content = isPdf ? pdfOf([name, 'Moreno Coaching']) : Buffer.from(`${name}\n`)
    return (await storeFile('Documents', file, content, meta))._id
  }
  const files = await Promise.all(DOCUMENTS.map(([name, file]) => store(name, file)))
  const waitingFile = await store('Calentamiento en la piscina', 'piscina.pdf')
  const dates = { createdAt: daysFromNow(-90), updatedAt: daysFromNow(-30), removed: false, public: false }
  const ofOwner = { owner: PROFESSIONAL, ownerName: 'Laura Moreno Gil', team: PROFESSIONAL, ...dates }
  const ofMember = { ...ofOwner, owner: COLLABORATORS[0]!, ownerName: 'Diego Navarro' }
  return () => {
    DOCUMENTS.forEach(([name, , visibleAllClients, description = ''], at) =>
      db.FilesForClients.insert({
        _id: `sampleDocument${at + 1}`,
        name,
        description,
        visibleAllClients,
        docId: files[at],
        ...(at % 4 === 2 ? ofMember : ofOwner),
      }),
    )
    db.Clients.change(CLIENT, client => (client.documents = ['sampleDocument5']))
    const waitingDocument = {
      name: 'Calentamiento en la piscina',
      description: '',
      docId: waitingFile,
      visibleAllClients: ['presencial'],
    }
    db.ItemsToValidate.insert({
      _id: 'sampleWaitingDocument',
      ...waitingDocument,
      type: 'Documents',
      validated: false,
      ...ofMember,
      createdAt: daysFromNow(-1),
      handedInAt: daysFromNow(-1),
      replaces: false,
    })
  }
}
