import { AutonomyScreen } from '@fendles/app/features/librarian/AutonomyScreen'

export default AutonomyScreen
