import { editorPageAsset } from './editorPageAsset'

/**
 * Where the page lies as a file. On Android an app's own files have only a name, which a web view
 * can't open, until they are copied out.
 */
export async function openEditorPage(): Promise<string | null> {
  const { localUri } = await editorPageAsset.downloadAsync()
  return localUri
}
