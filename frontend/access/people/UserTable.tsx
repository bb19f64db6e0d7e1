/*
 * Draws the table of accounts: the owner's row first, if there is one, then a row for each user.
 * Both kinds are turned into the same Row shape, with badges, switches and buttons already built,
 * so the columns merely place them. Editing, deleting and resetting a password go up to the
 * caller, while the status switch stores its change directly.
 */
import { KeyRound } from "lucide-react";
import type { ReactNode } from "react";
import { roleOf } from "../../../shared/people/accounts";
import { isLegacyPasswordHash } from "../../../shared/people/passwords";
import type { UserAccount } from "../../../shared/records/account";
import { getSetupAdmin, getShopProfile } from "../../core/settings";
import { showFailure } from "../../core/showFailure";
import { Badge, type Column, classes, IconButton, RowButtons, Switch, Table } from "../../kit";
import { setUserStatus } from "../useUsers";

interface Props {
  users: readonly UserAccount[];
  onEdit(user: UserAccount): void;
  onResetPassword(user: UserAccount): void;
  onDelete(user: UserAccount): void;
}

/**
 * One prepared line of the table. Role, status and actions are nodes because the owner's row puts
 * plain text where the users have controls.
 */
interface Row {
  id: string;
  name: string;
  /**
   * Left out for the owner, whose password is not judged here.
   */
  marks?: ReactNode;
  username: string;
  email: string;
  role: ReactNode;
  status: ReactNode;
  actions: ReactNode;
}

const COLUMNS: readonly Column<Row>[] = [
  { key: "name", title: "Name", cell: (row) => <Name row={row} /> },
  { key: "username", title: "Username", width: "7.25rem", cell: ({ username }) => <Whole text={username} isCode /> },
  { key: "email", title: "Email", cell: ({ email }) => <Whole text={email || "—"} /> },
  { key: "role", title: "Role", width: "5.25rem", cell: ({ role }) => role },
  { key: "status", title: "Status", width: "7.25rem", cell: ({ status }) => status },
  { key: "actions", title: "Actions", width: "7.25rem", right: true, cell: ({ actions }) => actions },
];

/**
 * The note depends on the users alone, so it also appears when the owner's row is the single one.
 */
export function UserTable({ users, ...actions }: Props) {
  return (
    <Table
      label="Users"
      columns={COLUMNS}
      rows={[...ownerRow(), ...users.map((user) => userRow(user, actions))]}
      rowKey={({ id }) => id}
      note={users.length === 0 && 'No users yet. Click "Add User" to create one.'}
    />
  );
}

/** Over several lines where it is too long for one; an address is broken at its sign first. */
function Whole({ text, isCode = false }: { text: string; isCode?: boolean }) {
  // Splits behind the sign, which stays with the first part: "a@b" gives "a@" and ["b"]. The wbr
  // between them is where the line may break. Text without the sign stays whole and leaves domain
  // empty.
  const [name, ...domain] = text.split(/(?<=@)/);
  return (
    <div className={classes("py-1.5 whitespace-normal wrap-anywhere", isCode && "font-mono")}>
      {name}
      <wbr />
      {domain}
    </div>
  );
}

function Name({ row: { name, marks } }: { row: Row }) {
  return (
    <div className="py-1.5 font-semibold whitespace-normal wrap-anywhere">
      {name}
      {marks}
    </div>
  );
}

/** The owner's account changes only through its own password or the recovery code. */
function ownerRow(): Row[] {
  // Without an owner's account the list is empty, and spreading it adds no row.
  const admin = getSetupAdmin();
  if (!admin) return [];
  return [
    {
      id: String(admin.id),
      name: admin.name,
      username: admin.username,
      email: getShopProfile().adminEmail,
      role: <Badge tone="accent">Admin</Badge>,
      status: "Active",
      actions: <div className="whitespace-normal text-muted">Owner account</div>,
    },
  ];
}

/**
 * Each control carries the user's name in its label or name, so that the same buttons in different
 * rows can be told apart by a screen reader.
 */
function userRow(user: UserAccount, { onEdit, onResetPassword, onDelete }: Omit<Props, "users">): Row {
  return {
    id: String(user.id),
    name: user.name,
    marks: <PasswordMarks user={user} />,
    username: user.username,
    email: user.email,
    role: <RoleBadge user={user} />,
    status: <UserStatus user={user} />,
    actions: (
      <div className="-mr-1.5 flex justify-end">
        <RowButtons name={user.name} onEdit={() => onEdit(user)} onDelete={() => onDelete(user)}>
          <IconButton
            icon={KeyRound}
            title="Reset password"
            label={`Reset password for ${user.name}`}
            onClick={() => onResetPassword(user)}
          />
        </RowButtons>
      </div>
    ),
  };
}

function UserStatus({ user }: { user: UserAccount }) {
  const toggle = () => {
    // The new status follows from the stored one, not from the switch: "Active" becomes
    // "Inactive", and anything else becomes "Active". Nothing waits for the result; a failure is
    // reported by showFailure.
    setUserStatus(user.id, user.status === "Active" ? "Inactive" : "Active").catch((failure) =>
      showFailure(failure, "The user could not be updated."),
    );
  };
  return (
    <div title={`Toggle status (currently ${user.status})`}>
      <Switch
        label={user.status}
        name={`Status of ${user.name}`}
        checked={user.status === "Active"}
        onChange={toggle}
      />
    </div>
  );
}

function RoleBadge({ user }: { user: UserAccount }) {
  // Colours go by the role as roleOf gives it, while the text shows the role as the record has it.
  // Manager and cashier have their own colours, and any other role is neutral.
  const role = roleOf(user);
  if (role === "manager") return <span className="badge tone tone-violet tone-pastel">{user.role}</span>;
  return <Badge tone={role === "cashier" ? "good" : "neutral"}>{user.role}</Badge>;
}

/** What is wrong or unfinished about the password of an account. */
function PasswordMarks({ user }: { user: UserAccount }) {
  // The marks are tested separately, so an account can bear more than one, such as an old hash
  // together with a temporary password. "No password" needs both passwordHash and password to be
  // missing or empty.
  return (
    <div className="flex flex-wrap gap-1">
      {!user.passwordHash && !user.password && (
        <span title="This account has no password and cannot sign in. Use Reset password to set one.">
          <Badge tone="bad">No password</Badge>
        </span>
      )}
      {isLegacyPasswordHash(user.passwordHash) && (
        <span title="This account's password hasn't been re-secured since the old hashing scheme was replaced. Use Reset password to set a new one.">
          <Badge tone="warn">Weak password — needs reset</Badge>
        </span>
      )}
      {user.mustResetPassword && (
        <span title="This user signs in with a temporary password and must then choose their own.">
          <Badge tone="accent">Temporary password</Badge>
        </span>
      )}
    </div>
  );
}
