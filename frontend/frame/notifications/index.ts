/** What the shop should see to, behind the bell of the title bar. */
export { NotificationBell } from "./NotificationBell";
