import { scanFromURLAsync } from 'expo-camera'

/** The texts of the QR codes in a picture. */
export async function readCodes(address: string): Promise<string[]> {
  const codes = await scanFromURLAsync(address, ['qr'])
  return codes.map(({ data }) => data)
}
