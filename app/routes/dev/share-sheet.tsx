import { ShareSheetPage } from '../../dev/previews/ShareSheetPage'

export default ShareSheetPage
