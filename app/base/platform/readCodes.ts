import { scanFromURLAsync } from 'expo-camera'

/** The texts of all QR codes in an image. */
export async function readCodes(address: string): Promise<string[]> {
  const codes = await scanFromURLAsync(address, ['qr'])
  return codes.map(({ data }) => data)
}
