/** What the shop is told without asking: new versions, announcements, and a wrong clock. */
import "./notices.css";

export { AppTopBarBanner } from "./AppTopBarBanner";
export { AppUpdateNotice } from "./AppUpdateNotice";
export { BusinessTypeBadge } from "./BusinessTypeBadge";
export { ClockWarning } from "./ClockWarning";
export { LoginSideBanner, LoginTopBanner } from "./LoginBanners";
export { UpdateNotice } from "./UpdateNotice";
export { usePosBanner } from "./usePosBanner";
