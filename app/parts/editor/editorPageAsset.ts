import { Asset } from 'expo-asset'

export const editorPageAsset = Asset.fromModule(require('./page/dist/editor.html'))
