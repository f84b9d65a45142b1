import { editorPageAsset } from './editorPageAsset'

/**
 * Returns the address of the page's file. On Android, files bundled with the app must be copied first, because a web
 * view can't open them.
 */
export async function getEditorPageAddress(): Promise<string | null> {
  const { localUri } = await editorPageAsset.downloadAsync()
  return localUri
}
