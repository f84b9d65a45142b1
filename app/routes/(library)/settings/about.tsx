import { AboutScreen } from '../../../features/settings/about/AboutScreen'

export default AboutScreen
