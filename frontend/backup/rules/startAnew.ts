/** How long news of what was replaced can be read. */
const READING_MS = 2_500;

/**
 * After the shop's data was replaced: signs everybody out, since the accounts may be others now, and loads the page anew,
 * at once or when the news can have been read. Nothing that fails here changes what was replaced.
 */
export function startAnew(hasNews: boolean): void {
  const start = async () => {
    // In the preview the window itself remembers who is signed in.
    sessionStorage.removeItem("pos_user");
    await window.posDesktop?.setSession?.(null).catch((error) => console.error("The session did not end.", error));
    location.reload();
  };
  setTimeout(start, hasNews ? READING_MS : 0);
}
