/**
 * Only workers can modify a file in the browser's storage in place. Pages would copy the whole file for each change.
 */
const WRITER = `onmessage = async ({ data: { path, bytes, at }, ports: [answer] }) => {
  try {
    let folder = await navigator.storage.getDirectory()
    for (const name of path.slice(0, -1)) folder = await folder.getDirectoryHandle(name)
    const file = await folder.getFileHandle(path.at(-1))
    const access = await file.createSyncAccessHandle()
    try {
      if (access.write(bytes, { at }) < bytes.length) throw new Error('There is no room left.')
      access.flush()
    } finally {
      access.close()
    }
    answer.postMessage(null)
  } catch (error) {
    answer.postMessage(String(error))
  }
}`

let writer: Worker | null = null

/** `path` is relative to the root of the storage, and `at` is an offset in bytes. */
export function writeIntoFile(
  path: readonly string[],
  bytes: Uint8Array<ArrayBuffer>,
  at: number,
): Promise<void> {
  writer ??= new Worker(URL.createObjectURL(new Blob([WRITER], { type: 'text/javascript' })))
  const { port1, port2 } = new MessageChannel()
  const written = new Promise<void>((resolve, reject) => {
    port1.onmessage = ({ data: problem }) => {
      port1.close()
      if (problem === null) resolve()
      else reject(new Error(problem))
    }
  })
  writer.postMessage({ path, bytes, at }, [port2])
  return written
}
