import { onScopeDispose, ref, shallowRef } from 'vue'
import type { FileCollectionName } from '@/both/collectionNames'
import type { FileDocument, SentMeta } from '@/both/contract/core'
import { randomFileId } from '@/both/ids'
import { connection, Offline, upload } from '@/core/connection'
import { whenDialogCloses } from '../dialogs/dialogState'
import { reasonOf } from '../messages/showError'
import { sizeFault } from './faults'

interface Target {
  collection: FileCollectionName
  meta?: SentMeta
  invitation?: string
}

/** In ms. The time between two attempts to upload a file. */
const RETRY_DELAY = 3000
const waitForConnection = async ({ signal }: AbortController) => {
  do await new Promise(resolve => setTimeout(resolve, RETRY_DELAY))
  while (connection.state.value === 'offline' && !signal.aborted)
}

/** Uploads a file, with its preview and its progress. A new file cancels a running upload. */
export const useFileUpload = (target: () => Target, uploaded: (document: FileDocument) => void) => {
  const file = shallowRef<File>()
  const preview = ref<string>()
  const progress = ref<number>()
  const failure = ref<string>()
  /**
   * True while the upload waits for the connection. The upload is then tried again automatically, because a photo that
   * was just taken may be stored nowhere else.
   */
  const isWaiting = ref(false)
  let running: AbortController | undefined

  const clearPreview = () => {
    if (preview.value) URL.revokeObjectURL(preview.value)
    preview.value = undefined
    file.value = undefined
  }

  const cancel = () => {
    running?.abort()
    running = undefined
    progress.value = undefined
    isWaiting.value = false
    clearPreview()
  }

  /** Shows the preview of a file that the caller uploads. Returns false if the file is empty or too large. */
  const show = (chosen: File) => {
    cancel()
    failure.value = sizeFault(target().collection, chosen)
    if (failure.value) return false
    file.value = chosen
    preview.value = URL.createObjectURL(chosen)
    return true
  }

  const uploadWithRetries = async (chosen: File, own: AbortController) => {
    const { collection, meta, invitation } = target()
    const id = invitation ? undefined : randomFileId()
    const progressed = (share: number) => {
      if (own !== running) return
      isWaiting.value = false
      progress.value = share
    }
    for (;;) {
      try {
        return await upload(collection, chosen, meta, { id, invitation, progressed, signal: own.signal })
      } catch (error) {
        if (!(error instanceof Offline) || own !== running) throw error
        isWaiting.value = true
        await waitForConnection(own)
      }
    }
  }

  const send = async (chosen: File) => {
    cancel()
    const own = (running = new AbortController())
    file.value = chosen
    preview.value = URL.createObjectURL(chosen)
    progress.value = 0
    failure.value = undefined
    try {
      const document = await uploadWithRetries(chosen, own)
      if (own !== running) return
      progress.value = undefined
      isWaiting.value = false
      uploaded(document)
    } catch (error) {
      if (own !== running) return
      cancel()
      failure.value = reasonOf(error)
    }
  }

  // Cancels the upload when the dialog closes. Otherwise, the file could appear in the next form.
  whenDialogCloses(cancel)
  onScopeDispose(cancel)
  return { file, preview, progress, isWaiting, failure, show, send, cancel, clearPreview }
}
