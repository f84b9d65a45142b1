import { LibraryLayout } from '../../root/LibraryLayout'

export default LibraryLayout
