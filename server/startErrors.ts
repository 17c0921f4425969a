import { FolderInUse } from './store/disk'

const DAMAGED = /^SQLITE_(CORRUPT|NOTADB)/
const NOT_WRITABLE =
  /^(EACCES|EPERM|EROFS|EEXIST|ENOTDIR|ENOSPC|SQLITE_(CANTOPEN|READONLY|FULL|IOERR).*)$|ConnectionFailed/

/**
 * Returns one line that explains why the server does not start, and what to do. Undefined for other errors, which are
 * bugs.
 */
export function explainStartError(
  error: NodeJS.ErrnoException,
  { port, dataDir }: { port: number; dataDir: string },
) {
  const { code = '', message } = error
  if (error instanceof FolderInUse) return message
  if (code === 'EADDRINUSE') return `Port ${port} is taken. Choose another one with the setting PORT.`
  if (code === 'ERR_SOCKET_BAD_PORT') return 'The setting PORT takes a number from 0 to 65535.'
  if (error.syscall === 'listen') return `Port ${port} is not allowed here. Choose one with the setting PORT.`
  if (DAMAGED.test(code))
    return `The data in ${dataDir} is damaged. Put a copy of the folder in its place, or move it away to start anew.`
  if (NOT_WRITABLE.test(code || message))
    return `Nothing can be written to the data folder ${dataDir}. Allow it, free some disk space, or choose another folder with the setting DATA_DIR.`
  return undefined
}
