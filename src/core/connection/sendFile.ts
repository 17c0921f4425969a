import { decode, encode } from '@/both/codec'
import type { FileDocument } from '@/both/contract/core'
import type { UploadDetails } from '@/both/uploads'
import type { UploadRequest } from './adapter'
import { Offline, Refused } from './errors'

const formOf = ({ name, meta, file }: UploadRequest) => {
  const form = new FormData()
  form.append('details', encode({ name, meta } satisfies UploadDetails))
  form.append('file', file)
  return form
}

const settle = ({ status, responseText }: XMLHttpRequest) => {
  if (status === 200) return decode(responseText) as FileDocument
  let refusal
  try {
    refusal = JSON.parse(responseText)
  } catch {
    // Something between page and server has answered.
  }
  throw new Refused(refusal?.code ?? 'failed', refusal?.reason ?? `${status}`)
}

// fetch() does not tell how much has been sent.
export const sendFile = (upload: UploadRequest) =>
  new Promise<FileDocument>((resolve, reject) => {
    const { collection, token, invitation, progressed, signal } = upload
    signal?.throwIfAborted()
    const request = new XMLHttpRequest()
    request.open('POST', `/upload/${collection}`)
    if (token) request.setRequestHeader('Authorization', `Bearer ${token}`)
    if (invitation) request.setRequestHeader('X-Invitation', invitation)
    request.upload.onprogress = ({ loaded, total }) => progressed?.(loaded / total)
    request.onload = () => {
      try {
        resolve(settle(request))
      } catch (error) {
        reject(error)
      }
    }
    request.onerror = () => reject(new Offline())
    request.onabort = () => reject(signal?.reason)
    signal?.addEventListener('abort', () => request.abort(), { once: true })
    request.send(formOf(upload))
  })
