import { ConnectionsScreen } from '../../../../features/phone-calendar/ConnectionsScreen'

export default ConnectionsScreen
