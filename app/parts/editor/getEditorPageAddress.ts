import { editorPageAsset } from './editorPageAsset'

/** On Android, bundled files must be copied before a web view can open them. */
export async function getEditorPageAddress(): Promise<string | null> {
  const { localUri } = await editorPageAsset.downloadAsync()
  return localUri
}
