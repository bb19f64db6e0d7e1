import { BrowserRouter, Navigate, Route, Routes } from "react-router";
import { Login } from "../../access";
import { useAuth } from "../../core/auth";
import { LoginSideBanner, LoginTopBanner, usePosBanner } from "../notices";
import { BusinessLayout } from "./BusinessLayout";

/** The sign-in and, for who is signed in, everything else. */
export function ShopRoutes() {
  return (
    // Without transitions, since closing a tab and going to another one must show together.
    <BrowserRouter useTransitions={false}>
      <Routes>
        <Route path="/login" element={<LoginPage />} />
        <Route path="/*" element={<AuthenticatedLayout />} />
      </Routes>
    </BrowserRouter>
  );
}

/** The sign-in with the present announcement. */
function LoginPage() {
  const banner = usePosBanner();
  const isTall = banner?.kind === "image" && banner.orientation === "vertical";
  return (
    <Login
      top={<LoginTopBanner banner={banner} />}
      side={isTall && <LoginSideBanner banner={banner} place="side" />}
      above={<LoginSideBanner banner={banner} place="above" />}
    />
  );
}

/** Another person starts with screens of their own. */
function AuthenticatedLayout() {
  const { user } = useAuth();
  return user ? <BusinessLayout key={user.id} /> : <Navigate to="/login" replace />;
}
