import { ConnectionsScreen } from '@fendles/app/features/phone-calendar/ConnectionsScreen'

export default ConnectionsScreen
