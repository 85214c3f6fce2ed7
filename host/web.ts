// How the host presents itself to the outside web.
import { userAgentWith } from '../platform/user-agent.ts';

/** The browser identity of most host requests: some services refuse anything else. */
export const YT_SEARCH_UA = userAgentWith('');

/** A person reading English pages. */
export const READER_HEADERS = { 'User-Agent': YT_SEARCH_UA, 'Accept-Language': 'en-US,en;q=0.9' };
