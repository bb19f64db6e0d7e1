import { APP_NAME } from "../../core/look/appName";

interface Typed {
  latestLogo?: string;
  /** What stays where no other was chosen. */
  logo?: string;
  name?: string;
  owner?: string;
  phone?: string;
  address?: string;
}

/** What is stored of the shop's details as they stand in the form. */
export function resolveBusinessProfileForSave({
  latestLogo = "",
  logo = "",
  name = "",
  owner = "",
  phone = "",
  address = "",
}: Typed) {
  return { logo: latestLogo.trim() ? latestLogo : logo, name: name.trim() || APP_NAME, owner, phone, address };
}
