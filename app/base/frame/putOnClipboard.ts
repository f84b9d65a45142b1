import { setStringAsync } from 'expo-clipboard'

export async function putOnClipboard(text: string): Promise<void> {
  await setStringAsync(text)
}
