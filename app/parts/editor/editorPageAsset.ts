import { Asset } from 'expo-asset'

/** The editor page bundled with this build of the app. */
export const editorPageAsset = Asset.fromModule(require('./page/dist/editor.html'))
