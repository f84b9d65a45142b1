import { editorPageAsset } from './editorPageAsset'

/**
 * Behind its walls the page can't load itself from the files that are kept for offline use, so the app
 * hands it over.
 */
export async function openEditorPage(): Promise<string | null> {
  const answer = await fetch(editorPageAsset.uri)
  return answer.ok ? URL.createObjectURL(await answer.blob()) : null
}
