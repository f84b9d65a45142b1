import { WritesPage } from '@fendles/app/dev/WritesPage'

export default WritesPage
