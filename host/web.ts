// How the host presents itself to the outside web.

/** The browser identity of most host requests: some services refuse anything else. */
export const YT_SEARCH_UA =
  'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/131.0.0.0 Safari/537.36';

/** A person reading English pages. */
export const READER_HEADERS = { 'User-Agent': YT_SEARCH_UA, 'Accept-Language': 'en-US,en;q=0.9' };
