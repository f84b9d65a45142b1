import { AutonomyScreen } from '../../../../features/librarian/AutonomyScreen'

export default AutonomyScreen
