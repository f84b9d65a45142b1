import { TestPullRequestsScreen } from '../../../updates/TestPullRequestsScreen'

export default TestPullRequestsScreen
