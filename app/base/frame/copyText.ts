import { failure } from '@fendles/core/wording/failure'
import { setStringAsync } from 'expo-clipboard'
import { changeWithUndo } from './changeWithUndo'

export async function copyText(
  text: string,
  { did, object }: { did: string; object: string },
): Promise<void> {
  const change = () => setStringAsync(text)
  await changeWithUndo({ change, undo: null, did, failed: failure({ verb: 'copy', object }) })
}
