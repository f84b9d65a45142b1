import { TestBuildsPage } from '../../dev/previews/TestBuildsPage'

export default TestBuildsPage
