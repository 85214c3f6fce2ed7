// How the host presents itself to the outside web.

/** Services distrust browsers that nobody uses any more. Only the shell has an engine to ask for its version. */
const [chromeVersion] = (process.versions.chrome ?? '156').split('.');

/** The browser identity of most host requests: some services refuse anything else. */
export const YT_SEARCH_UA = `Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/${chromeVersion}.0.0.0 Safari/537.36`;

/** A person reading English pages. */
export const READER_HEADERS = { 'User-Agent': YT_SEARCH_UA, 'Accept-Language': 'en-US,en;q=0.9' };
