import { onScopeDispose, ref, shallowRef } from 'vue'
import type { FileCollectionName } from '@/both/collectionNames'
import type { FileDocument, SentMeta } from '@/both/contract/core'
import { upload } from '@/core/connection'
import { reasonOf } from '../messages/refusal'
import { sizeFault } from './faults'

interface Target {
  collection: FileCollectionName
  meta?: SentMeta
  invitation?: string
}

/** One file at a time: a newly chosen one takes the place of the one on its way. */
export const useFileUpload = (target: () => Target, uploaded: (document: FileDocument) => void) => {
  const file = shallowRef<File>()
  const preview = ref<string>()
  const progress = ref<number>()
  const failure = ref<string>()
  let running: AbortController | undefined

  const forget = () => {
    if (preview.value) URL.revokeObjectURL(preview.value)
    preview.value = undefined
    file.value = undefined
  }

  const cancel = () => {
    running?.abort()
    running = undefined
    progress.value = undefined
    forget()
  }

  /** Shows what was chosen, for somebody else to send. Tells whether it may be sent. */
  const show = (chosen: File) => {
    cancel()
    failure.value = sizeFault(target().collection, chosen)
    if (failure.value) return false
    file.value = chosen
    preview.value = URL.createObjectURL(chosen)
    return true
  }

  const send = async (chosen: File) => {
    cancel()
    const own = (running = new AbortController())
    file.value = chosen
    preview.value = URL.createObjectURL(chosen)
    progress.value = 0
    failure.value = undefined
    const { collection, meta, invitation } = target()
    try {
      const progressed = (share: number) => own === running && (progress.value = share)
      const document = await upload(collection, chosen, meta, { invitation, progressed, signal: own.signal })
      if (own !== running) return
      progress.value = undefined
      uploaded(document)
    } catch (error) {
      if (own !== running) return
      cancel()
      failure.value = reasonOf(error)
    }
  }

  onScopeDispose(cancel)
  return { file, preview, progress, failure, show, send, cancel, forget }
}
