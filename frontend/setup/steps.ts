import { Building2, Database, Globe, type LucideIcon, Settings, Shield, User } from "lucide-react";
import type { Step } from "./wizardState";

interface StepLook {
  step: Step;
  /** In the list of steps. */
  label: string;
  icon: LucideIcon;
  /** From and to; the step's banner and its main button have them. */
  colours: readonly [string, string];
  /** The banner of a step with fields. */
  banner?: { icon: LucideIcon; title: string; line: string };
}

const BLUE_TO_VIOLET = ["#2563eb", "#7c3aed"] as const;
const ABOUT_SHOP = "Tell us about your shop or business";

/** The steps after the welcome, in their order. */
export const WIZARD_STEPS: readonly StepLook[] = [
  {
    step: "info",
    label: "Business Info",
    icon: Building2,
    colours: BLUE_TO_VIOLET,
    banner: { icon: Building2, title: "Business Information", line: ABOUT_SHOP },
  },
  {
    step: "details",
    label: "Business Details",
    icon: Globe,
    colours: BLUE_TO_VIOLET,
    banner: { icon: Building2, title: "Business Details", line: ABOUT_SHOP },
  },
  {
    step: "admin",
    label: "Admin Account",
    icon: User,
    colours: ["#6d28d9", "#8554f2"],
    banner: { icon: Shield, title: "Admin Account", line: "Create a secure administrator account" },
  },
  {
    step: "backup",
    label: "Database",
    icon: Database,
    colours: ["#0e7490", "#067f9c"],
    banner: {
      icon: Database,
      title: "Backup Location",
      line: "Choose where backup copies of your data are saved",
    },
  },
  { step: "installing", label: "Installing", icon: Settings, colours: BLUE_TO_VIOLET },
];
