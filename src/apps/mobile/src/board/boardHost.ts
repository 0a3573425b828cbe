/*
 * When imported, gives the board its base URL and session getter.
 */
import { APP_BASE_URL } from '../service/origins'
import { getSessionContext } from '../service/sessionContext'
import { setBoardMobileHost } from './host'

setBoardMobileHost({ baseUrl: APP_BASE_URL, session: getSessionContext })
