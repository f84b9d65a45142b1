import { File, FileMode } from 'expo-file-system'

export async function readBeginning(address: string, length: number): Promise<Uint8Array> {
  const handle = new File(address).open(FileMode.ReadOnly)
  try {
    return await handle.readBytes(length)
  } finally {
    handle.close()
  }
}
