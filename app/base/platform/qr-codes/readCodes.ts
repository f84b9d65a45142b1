import { scanFromURLAsync } from 'expo-camera'

export async function readCodes(address: string): Promise<string[]> {
  const codes = await scanFromURLAsync(address, ['qr'])
  return codes.map(({ data }) => data)
}
