import { db } from '../../store/store'
import { inLibrary } from '../library'
import { registerGiving } from '../sharing'
import { giveDocument, takeDocument } from './access'

registerGiving('document', {
  give(team, _id) {
    const document = db.FilesForClients.findOne({ _id, ...inLibrary(team) })
    return document && (({ client }) => giveDocument(client._id, _id))
  },
  has: ({ client }, documentId) => !!client.documents?.includes(documentId),
  holders: (clients, documentId) => clients.filter(({ documents }) => documents?.includes(documentId)),
  take: ({ _id }, documentId) => takeDocument(_id, documentId),
})
