import { editorPageAsset } from './editorPageAsset'

/** A sandboxed frame can't load the page from the offline cache, so the app loads it and returns a "blob:" address. */
export async function getEditorPageAddress(): Promise<string | null> {
  const answer = await fetch(editorPageAsset.uri)
  return answer.ok ? URL.createObjectURL(await answer.blob()) : null
}
