import { Asset } from 'expo-asset'

/** The page that came with this build of the app. */
export const editorPageAsset = Asset.fromModule(require('./page/dist/editor.html'))
