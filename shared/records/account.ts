import type { Identified } from "./common";

export type Role = "admin" | "manager" | "cashier" | "custom";

/** A member of staff who can sign in (`users_list`). */
export interface UserAccount extends Identified {
  name: string;
  email: string;
  username: string;
  /** Missing wherever the host answers somebody who is no administrator. */
  passwordHash?: string;
  /** "Manager", "Cashier" or "Custom"; readers compare it lower-cased. */
  role: string;
  status: "Active" | "Inactive";
  mustResetPassword?: boolean;
  /** Older records only: a plain-text password, accepted once and then replaced by a hash. */
  password?: string;
}

/** The owner's account, made once by the setup (`pos_setup_admin`). */
export interface SetupAdmin extends Identified {
  name: string;
  role: "admin";
  title: string;
  initials: string;
  gradient: string;
  username: string;
  passwordHash?: string;
  password?: string;
}

/** The signed-in form of an account: no password, no hash. */
export interface SessionUser extends Identified {
  name: string;
  role: Role;
  title: string;
  initials: string;
  gradient: string;
  /** An account of the shop server, on a shop with several counters. */
  multiCounter?: boolean;
  /** Which of its counters this PC is, also while the server is away. */
  counterId?: string;
}
