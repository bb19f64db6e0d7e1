import { type ReactNode, useEffect, useState } from "react";
import { BrowserRouter, Navigate, useLocation } from "react-router";
import { Login } from "../../access";
import { useAuth } from "../../core/auth";
import { fetchScreen, LazyScreen } from "../../kit";
import { HostGone, LoginSideBanner, LoginTopBanner, usePosBanner } from "../notices";
import { LOGIN_PATH } from "./navigation";

/**
 * A program has no way back through what was on show before, which would throw open work away: each address takes the
 * place of the one before.
 */
function keepOneAddress(): void {
  history.pushState = history.replaceState;
}

/** Fetched while somebody signs in, or while the lists are on their way to who has signed in before. */
const loadHouse = () => import("./BusinessLayout").then((house) => house.BusinessLayout);

interface Props {
  /** What stands in place of everything behind the sign-in while the shop's lists are on their way. */
  waiting: ReactNode;
}

/** The sign-in and, for who is signed in, everything else. */
export function ShopRoutes({ waiting }: Props) {
  useEffect(keepOneAddress, []);
  useEffect(() => void fetchScreen(loadHouse).catch(() => undefined), []);
  return (
    // Without transitions, since closing a tab and going to another one must show together.
    <BrowserRouter useTransitions={false}>
      <Shop waiting={waiting} />
    </BrowserRouter>
  );
}

/**
 * Who is signed in decides what is shown, and not the address: going back leads to no sign-in page over open work. That
 * page alone leaves itself, once it has said that the sign-in worked.
 */
function Shop({ waiting }: Props) {
  const { user } = useAuth();
  const isAtLogin = useLocation().pathname === LOGIN_PATH;
  const [isInside, setInside] = useState(user !== null);
  const belongsInside = user !== null && (isInside || !isAtLogin);
  if (isInside !== belongsInside) setInside(belongsInside);

  // Another person starts with screens of their own.
  if (user && belongsInside) return waiting || <LazyScreen key={user.id} load={loadHouse} />;
  return isAtLogin ? <LoginPage /> : <Navigate to={LOGIN_PATH} replace />;
}

/** The sign-in with the present announcement. */
function LoginPage() {
  const banner = usePosBanner();
  const isTall = banner?.kind === "image" && banner.orientation === "vertical";
  return (
    <Login
      top={
        <>
          <HostGone />
          <LoginTopBanner banner={banner} />
        </>
      }
      side={isTall && <LoginSideBanner banner={banner} place="side" />}
      above={<LoginSideBanner banner={banner} place="above" />}
    />
  );
}
