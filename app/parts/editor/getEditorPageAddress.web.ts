import { editorPageAsset } from './editorPageAsset'

/** A sandboxed page can't load itself from the offline cache, so the app passes its content on. */
export async function getEditorPageAddress(): Promise<string | null> {
  const answer = await fetch(editorPageAsset.uri)
  return answer.ok ? URL.createObjectURL(await answer.blob()) : null
}
