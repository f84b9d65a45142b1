import { LibraryPage } from '../../dev/LibraryPage'

export default LibraryPage
