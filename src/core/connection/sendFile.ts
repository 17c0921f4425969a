import { decode, encode } from '@/both/codec'
import type { FileDocument } from '@/both/contract/core'
import type { UploadProgress, UploadDetails } from '@/both/uploads'
import type { UploadRequest } from './adapter'
import { Offline, Refused } from './errors'

/**
 * In ms. An upload with an id is canceled after this time without progress. The next attempt continues where the upload
 * stopped.
 */
const LONGEST_SILENCE = 30_000

const formOf = ({ name, meta }: UploadRequest, content: Blob) => {
  const form = new FormData()
  form.append('details', encode({ name, meta } satisfies UploadDetails))
  form.append('file', content)
  return form
}

/** A proxy answers with these codes if it cannot reach the server. */
const UNREACHED = [502, 503, 504]

const TOO_LARGE = 413

const readAnswer = (status: number, text: string) => {
  if (status === 200) return decode(text)
  let refusal
  try {
    refusal = JSON.parse(text)
  } catch {
    // The answer is not JSON, so it comes from a proxy.
    if (UNREACHED.includes(status)) throw new Offline()
  }
  const code = status === TOO_LARGE ? 'tooLarge' : 'failed'
  throw new Refused(refusal?.code ?? code, refusal?.reason ?? `${status}`, { wait: refusal?.wait })
}

interface RequestOptions {
  method: 'GET' | 'POST'
  address: string
  body?: FormData
  onProgress?: (share: number) => void
}

// Uses `XMLHttpRequest`, because `fetch()` does not report how much has been sent.
const sendRequest = (upload: UploadRequest, { method, address, body, onProgress }: RequestOptions) =>
  new Promise<unknown>((resolve, reject) => {
    const { id, token, invitation, signal } = upload
    signal?.throwIfAborted()
    const request = new XMLHttpRequest()
    const cancel = () => request.abort()
    let timer: ReturnType<typeof setTimeout> | undefined
    const restartTimer = () => {
      clearTimeout(timer)
      if (id) timer = setTimeout(cancel, LONGEST_SILENCE)
    }
    request.open(method, address)
    if (token) request.setRequestHeader('Authorization', `Bearer ${token}`)
    if (invitation) request.setRequestHeader('X-Invitation', invitation)
    request.upload.onprogress = ({ loaded, total }) => {
      restartTimer()
      onProgress?.(loaded / total)
    }
    request.onload = () => {
      try {
        resolve(readAnswer(request.status, request.responseText))
      } catch (error) {
        reject(error)
      }
    }
    request.onerror = () => reject(new Offline())
    request.onabort = () => reject(signal?.aborted ? signal.reason : new Offline())
    request.onloadend = () => {
      clearTimeout(timer)
      signal?.removeEventListener('abort', cancel)
    }
    signal?.addEventListener('abort', cancel)
    restartTimer()
    request.send(body)
  })

/** Sends a file. With an id, sends only the part that the server does not have yet. */
export const sendFile = async (upload: UploadRequest) => {
  const { collection, id, file, progressed } = upload
  let address = `/upload/${collection}`
  let bytes = 0
  if (id) {
    address += `/${id}`
    const arrived = (await sendRequest(upload, { method: 'GET', address })) as UploadProgress
    if (arrived.document) return arrived.document
    bytes = arrived.bytes
    address += `/${bytes}`
  }
  const body = formOf(upload, bytes ? file.slice(bytes, file.size, file.type) : file)
  const onProgress = (share: number) => progressed?.((bytes + share * (file.size - bytes)) / file.size)
  return (await sendRequest(upload, { method: 'POST', address, body, onProgress })) as FileDocument
}
