import { WritesPage } from '../../../dev/WritesPage'

export default WritesPage
