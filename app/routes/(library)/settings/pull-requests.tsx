import { TestPullRequestsScreen } from '@fendles/app/features/updates/TestPullRequestsScreen'

export default TestPullRequestsScreen
