import { File } from 'expo-file-system'

/** Copies a file of this phone, or one that only the server has. */
export async function copyFileFrom(address: string, to: File): Promise<void> {
  if (/^https?:/.test(address)) await File.downloadFileAsync(address, to)
  else await new File(address).copy(to)
}
