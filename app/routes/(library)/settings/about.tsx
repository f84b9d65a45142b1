import { AboutScreen } from '@fendles/app/features/settings/about/AboutScreen'

export default AboutScreen
