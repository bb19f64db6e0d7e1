/** What the shop is told without asking: new versions, announcements, a wrong clock, and a shop that is gone. */
import "./notices.css";

export { AppTopBarBanner } from "./AppTopBarBanner";
export { AppUpdateNotice } from "./AppUpdateNotice";
export { BusinessTypeBadge } from "./BusinessTypeBadge";
export { ClockWarning } from "./ClockWarning";
export { HostGone } from "./HostGone";
export { LoginSideBanner, LoginTopBanner } from "./LoginBanners";
export { UpdateNotice } from "./UpdateNotice";
export { usePosBanner } from "./usePosBanner";
