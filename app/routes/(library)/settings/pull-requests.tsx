import { TestPullRequestsScreen } from '../../../features/updates/TestPullRequestsScreen'

export default TestPullRequestsScreen
