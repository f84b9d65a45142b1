import { buildWeb, TEST_BUILD } from './buildWeb'

buildWeb(TEST_BUILD)
