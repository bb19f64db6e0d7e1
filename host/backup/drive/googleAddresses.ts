/** Where Google is asked. An installation can name another server that answers in its place, as the tests do. */
export function googleAddresses({ KAVRO_GOOGLE_ADDRESS: other }: NodeJS.ProcessEnv = process.env) {
  const at = (path: string, server: string) => new URL(path, other || server).href;
  return {
    signIn: at("/o/oauth2/v2/auth", "https://accounts.google.com"),
    tokens: at("/token", "https://oauth2.googleapis.com"),
    account: at("/oauth2/v2/userinfo", "https://www.googleapis.com"),
    files: at("/drive/v3/files", "https://www.googleapis.com"),
    /** Google leads the browser back to this address of the PC, which it knows the program by. */
    back: `http://${other ? new URL(other).hostname : "127.0.0.1"}:47821/oauth2callback`,
    uploads: at("/upload/drive/v3/files", "https://www.googleapis.com"),
  };
}
