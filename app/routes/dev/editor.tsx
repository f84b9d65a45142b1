import { EditorPage } from '../../dev/editor/EditorPage'

export default EditorPage
