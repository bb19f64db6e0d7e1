// @vitest-environment jsdom
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { AttendanceRecord, Employee, SalaryRecord } from "../../shared/records/staff";
import { newSalary, salaryAfter } from "../../shared/staff/salary";
import type { Auth } from "../core/auth";
import { openScreen } from "../core/testing/openScreen";
import type { StoredForTest } from "../core/testing/realShop";
import { Employees } from "./Employees";

const MARCH = { month: 3, year: 2025 };
/**
 * The id serves as the name too, so a test finds the person and the record by one word. The rate
 * of 145.25 brings parts of a rupee into the overtime, which a whole rate would hide.
 */
const employee = (id: string, fields: Partial<Employee> = {}): Employee => ({
  id,
  employeeId: `EMP-${id}`,
  name: id,
  designation: "Salesman",
  department: "Sales",
  baseSalary: 30_000,
  salaryType: "monthly",
  overtimeRate: 145.25,
  status: "active",
  ...fields,
});

beforeEach(() => {
  // Only Date is replaced: were setTimeout faked as well, useCycle's timer would wait for a clock
  // that no test moves on. Months count from 0, so 2 is March.
  vi.useFakeTimers({ now: new Date(2025, 2, 31, 12), toFake: ["Date"] });
  return () => vi.useRealTimers();
});

const openStaff = (stored: StoredForTest, may?: Auth["canFeature"]) => openScreen(<Employees />, { stored, may });

/** In the open form, as a quick double press does. */
const submitTwice = () =>
  act(async () => {
    // requestSubmit goes through the form's validation and submit handler, as a press of its
    // button does; submit() would pass both by. The second call comes before any awaited saving
    // can finish. Without a form nothing happens, and the later checks fail.
    document.querySelector("form")?.requestSubmit();
    document.querySelector("form")?.requestSubmit();
  });

test("the ledger's balance tells a debt of the employee from one of the shop", async () => {
  // Nothing is repaid and no salary stands against it, so the whole 3,000 is owed.
  const advance = { id: "A", employeeId: "Zara", date: "2025-03-05", amount: 3000, repaid: 0, status: "pending" };
  const { texts, press } = await openStaff({
    pos_employees: [employee("Zara")],
    pos_advance_records: [{ ...advance, reason: "Eid" }],
  });
  await press("Ledger", "[role=tab]");
  // The amount has no sign, so the second text is what tells which side owes.
  expect(texts("p")).toEqual(expect.arrayContaining(["Ledger Balance: Rs 3,000", "Owed to the shop"]));
});

test("a month of twelve people adds up in every list", async () => {
  // Rupees, and of the overtime the hours: whoever joined or left within the month has a part of the salary.
  const month: [gross: number, bonus: number, hours: number, deducted: number, adjusted: number, paid: number][] = [
    [95_000, 5000, 0, 0, 0, 100_000],
    [38_000, 0, 12.5, 1000, 0, 38_815.63],
    [35_000, 0, 0, 2000, 6000, 27_000],
    [38_000.5, 1000, 4, 0, 0, 20_000],
    [72_000, 0, 0, 0, 0, 0],
    [32_000, 0, 30.5, 1000, 0, 35_430.13],
    [30_000.5, 0, 7.25, 0, 0, 31_053.56],
    [25_000, 500, 0, 0, 0, 25_500],
    [17_032.26, 0, 0, 0, 0, 17_032.26],
    [35_000, 0, 2, 0, 0, 10_000],
    [40_000, 0, 0, 1000, 0, 39_000],
    [21_935.48, 0, 0, 0, 0, 21_935.48],
  ];
  // The last of the twelve is inactive, and their salary must still count in the sums.
  const people = month.map((_, place) => employee(`P${place}`, place === 11 ? { status: "inactive" } : {}));
  const salaries = month.map(([grossSalary, bonus, overtimeHours, deductions, advanceAdjusted, paidAmount], place) => ({
    ...salaryAfter(
      newSalary(`P${place}`, MARCH),
      { grossSalary, bonus, overtimeHours, deductions, advanceAdjusted, paidAmount },
      people,
    ),
    id: `S${place}`,
  }));
  const marks = ["present", "present", "absent", "late", "leave"] as const;
  const { texts, press } = await openStaff({
    pos_employees: people,
    pos_salary_records: salaries,
    pos_advance_records: [
      { id: "A", employeeId: "P2", date: "2025-03-05", amount: 6000, repaid: 6000, status: "repaid", reason: "Fees" },
    ],
    pos_attendance_records: marks.map(
      (status, day): AttendanceRecord => ({ id: `M${day}`, employeeId: "P1", date: `2025-03-0${day + 1}`, status }),
    ),
  });

  // The same in whole paisa, worked out apart.
  const paisa = month.map(([gross, bonus, hours, deducted, adjusted, paid]) => {
    // The rate of 145.25 is 14,525 paisa. For 12.5 hours that makes 1,250 * 14,525 / 100 =
    // 181,562.5, rounded to 181,563 paisa or Rs 1,815.63.
    const overtime = Math.round((hours * 100 * 14_525) / 100);
    // For the second person: 3,800,000 + 0 + 181,563 - 100,000 - 0 = 3,881,563 paisa, just what
    // was paid, so nothing stays open. The gross is rounded because an amount with paisa times 100
    // need not come out whole in floating point.
    const net = Math.round(gross * 100) + bonus * 100 + overtime - deducted * 100 - adjusted * 100;
    return { net, paid: Math.round(paid * 100) };
  });
  // Adds whole paisa and divides once at the end, so that errors of fractions can't pile up. The
  // open part comes to 19,581.50 + 72,000 + 25,290.50 = Rs 116,872.
  const rupees = (amounts: number[]) => `Rs ${(amounts.reduce((a, b) => a + b, 0) / 100).toLocaleString("en-PK")}`;
  const net = rupees(paisa.map((each) => each.net));
  const open = rupees(paisa.map((each) => each.net - each.paid));
  // A card's text is its figure and label run together, so "Rs 0Advance Due" gives "Rs 0".
  // Undefined if no card ends with the label.
  const card = (label: string) =>
    texts(".stat-card")
      .find((text) => text.endsWith(label))
      ?.slice(0, -label.length);

  expect(card("Pending Salary")).toBe(open);
  expect(card("Advance Due")).toBe("Rs 0");
  await press("Salary Payments");
  expect([card("Net Payable"), card("Remaining")]).toEqual([net, open]);
  await press("Ledger", "[role=tab]");
  expect(texts("p").find((text) => text.startsWith("Ledger Balance"))).toBe(`Ledger Balance: ${open}`);
  await press("Reports");
  expect([card("Total Processed"), card("Total Pending")]).toEqual([net, open]);
  // A row's text is name, department and counts without gaps, beginning with the two days present.
  // The pattern also lets through a row of P11, who is inactive: below P1's row it would be the
  // last one and fail the check.
  expect(
    texts("tr")
      .filter((row) => /^P1Sales|^P11/.test(row))
      .at(-1),
  ).toBe("P1Sales211131");
});

test("a salary is paid once, and to whom the form shows", async () => {
  const left = { ...newSalary("Kashif", MARCH), id: "S", grossSalary: 500, netSalary: 500 } as SalaryRecord;
  const { shop, press, type, field, choose, until } = await openStaff({
    pos_employees: [employee("Ali"), employee("Sana"), employee("Kashif", { status: "inactive" })],
    pos_salary_records: [left],
  });
  const formIsClosed = () => until(() => expect(document.querySelector("form")).toBeNull());
  const shown = () => (field("Employee *") as unknown as HTMLSelectElement).selectedOptions[0]?.textContent;
  await press("Salary Payments");
  await press("Edit");
  // Somebody inactive must still appear in the form of their own salary; a select without their
  // option would show another name.
  expect(shown()).toBe("Kashif — Salesman (inactive)");
  await type("Paid Amount (Rs)", "500");
  await submitTwice();
  await formIsClosed();
  // toMatchObject compares the length of arrays too, so a second record from the second submit
  // would fail here. With 500 paid of 500 the status is paid.
  expect(shop.value("pos_salary_records")).toMatchObject([{ id: "S", employeeId: "Kashif", status: "paid" }]);

  await press("Process Salary");
  // A new salary starts with the first active employee, not with the one edited before.
  expect(shown()).toBe("Ali — Salesman");
  await type("Paid Amount (Rs)", "5000");
  // Nobody has touched the gross salary, and the rest of it is still owed.
  expect(document.querySelector("[aria-label=Summary]")?.textContent).toMatch(/30,000.*5,000.*25,000/);
  // The person is changed after the amount was typed. What is stored must be Sana's, with no
  // record for Ali.
  await choose("Employee *", "Sana");
  await submitTwice();
  await formIsClosed();
  expect(shop.value("pos_salary_records")).toMatchObject([{ id: "S" }, { employeeId: "Sana", grossSalary: 30_000 }]);

  // The form tells of a salary that the same person already has. Ali, with whom it opens, has
  // none, while Sana's was stored just above.
  const isKnown = () => document.querySelector("form")?.textContent?.includes("was recorded before");
  await press("Process Salary");
  expect(isKnown()).toBe(false);
  await choose("Employee *", "Sana");
  expect(isKnown()).toBe(true);
});

test("each is paid overtime at their own rate, and a part payment stands as one in the lists and on the slip", async () => {
  const { press, type, choose, texts, until } = await openStaff({
    pos_employees: [employee("Ali", { overtimeRate: 100 }), employee("Sana", { overtimeRate: 250 })],
    pos_advance_records: [
      { id: "A", employeeId: "Ali", date: "2025-03-05", amount: 900, repaid: 400, status: "partial", reason: "Fees" },
    ],
  });
  // Takes the place of the print window's document, so that the slip can be read once it is
  // written.
  const slip = document.implementation.createHTMLDocument();
  vi.spyOn(window, "open").mockReturnValue({ document: slip } as unknown as Window);
  await press("Salary Payments");
  // Ali gets 30,000 + 10 * 100 = 31,000 and is paid in full. Sana gets 30,000 + 4 * 250 + 700 -
  // 300 - 200 = 31,200, of which 20,000 is paid and 11,200 stays open.
  const entered = {
    Ali: { "Overtime Hours": 10, "Paid Amount (Rs)": 31_000 },
    Sana: {
      ...{ "Overtime Hours": 4, "Bonus (Rs)": 700, "Deductions (Rs)": 300, "Advance Adjusted (Rs)": 200 },
      "Paid Amount (Rs)": 20_000,
    },
  };
  for (const [name, figures] of Object.entries(entered)) {
    await press("Process Salary");
    await choose("Employee *", name);
    for (const [label, figure] of Object.entries(figures)) await type(label, String(figure));
    await submitTwice();
    await until(() => expect(document.querySelector("form")).toBeNull());
  }
  // Both together: 31,000 + 31,200 = 62,200 net, and 31,000 + 20,000 = 51,000 paid.
  const month = ["Rs 60,000Gross Total", "Rs 62,200Net Payable", "Rs 51,000Total Paid", "Rs 11,200Remaining"];
  expect(texts("[aria-label='Totals of the month'] .stat-card")).toEqual(month);
  // Sana's salary is not fully paid.
  expect(texts("[aria-label='Totals'] .stat-card")).toContain("Rs 31,000Total Paid");
  await press("Reports");
  const report = ["Rs 62,200Total Processed", "Rs 51,000Total Paid", "Rs 11,200Total Pending", "Rs 700Total Bonuses"];
  expect(texts("[aria-label='Salary Report'] .stat-card")).toEqual(report);
  // 900 given less 400 repaid leaves 500. The 200 adjusted in Sana's salary changes nothing here,
  // as the advance is Ali's.
  const advances = ["Rs 900Total Advances Given", "Rs 400Total Repaid", "Rs 500Outstanding Balance"];
  expect(texts("[aria-label='Advance Report'] .stat-card")).toEqual(advances);

  await press("Employees", "[role=tab]");
  await press("View Details of Sana");
  await press("Salary Slip");
  // Empty cells leave blanks at the end of a joined row, which the trim below takes off.
  const rows = [...slip.querySelectorAll("tr")].map(({ cells }) =>
    [...cells].map(({ textContent }) => textContent).join(" "),
  );
  expect(rows.filter((row) => row.includes("Rs ")).map((row) => row.trim())).toEqual([
    "Basic Salary Rs 30,000 Deductions Rs 300",
    "Bonus Rs 700 Advance Adjusted Rs 200",
    "Overtime (4 hrs) Rs 1,000",
    "Net Salary Rs 31,200",
    "Paid Amount Rs 20,000",
    "Remaining Rs 11,200",
  ]);
});

test("attendance takes the arrow keys, and each of several quick presses", async () => {
  const { shop, press, key, until, find } = await openStaff({ pos_employees: [employee("Ali"), employee("Sana")] });
  await press("Attendance", "[role=tab]");
  const focused = () => document.activeElement as HTMLButtonElement;
  // Tab enters the grid at today in the first row; finding the button by its tabindex checks that
  // as well.
  await act(async () => find("button[tabindex='0']", "Ali, 2025-03-31: no mark").focus());
  await act(async () => {
    // Both clicks come before the screen is drawn again, so the second still sees no mark. It has
    // to go on from present, which useCycle remembers, to absent; going by the screen would give
    // present twice.
    focused().click();
    focused().click();
  });
  // Down from Ali to Sana on the 31st, then left to the 30th, where one click makes present.
  await key("ArrowDown");
  await key("ArrowLeft");
  await act(async () => focused().click());
  await until(() =>
    expect(shop.value("pos_attendance_records")).toMatchObject([
      { employeeId: "Ali", date: "2025-03-31", status: "absent" },
      { employeeId: "Sana", date: "2025-03-30", status: "present" },
    ]),
  );
});

test("whoever deletes an employee is told what is still to be paid, and by whom", async () => {
  const salary = {
    ...newSalary("Ali", MARCH),
    id: "S",
    grossSalary: 30_000,
    netSalary: 30_000,
    remainingSalary: 12_000,
  };
  const { press, find } = await openStaff({
    pos_employees: [employee("Ali")],
    pos_salary_records: [salary],
    pos_advance_records: [
      { id: "A", employeeId: "Ali", amount: 5_000, date: "2025-03-01", repaid: 500, status: "partial" },
    ],
  });
  await press("Delete");
  // 5,000 less 500 repaid is 4,500. The two debts are named one by one and not set off against
  // each other.
  expect(find("[role=dialog]", "").textContent).toContain(
    "Ali still owes the shop Rs. 4,500. The shop still owes Ali Rs. 12,000.",
  );
});

test("an employee needs a name and a designation, and what a role may not do stays undone", async () => {
  // This role may do everything but delete.
  const { shop, press, type, key, field, find, notices, until } = await openStaff(
    {},
    (_page, action) => action !== "delete",
  );
  await press("Add Employee");
  await press("Salary Info");
  // Name and designation are still empty. The attribute picks the form's own button, as the page
  // has one with the same words.
  expect(find<HTMLButtonElement>("[data-shortcut-action='form.save']", "Add Employee").disabled).toBe(true);
  await type("Full Name *", "Ali");
  await type("Designation *", "Cashier");
  // April has 30 days, so this date doesn't exist. Neither Enter nor a submit may save it, and the
  // focus must end on this field.
  await type("Date of Birth", "31/04/1990");
  await key("Enter", field("Date of Birth"));
  await act(async () => document.querySelector("form")?.requestSubmit());
  expect(document.activeElement).toBe(field("Date of Birth"));
  await type("Date of Birth", "30/04/1990");
  await press("Salary Info");
  await submitTwice();
  await until(() => expect(document.querySelector("form")).toBeNull());
  // The day typed as 30/04/1990 is stored as 1990-04-30. The joining date is the day of the
  // stopped clock, and the employee's number and department are filled in though nobody typed
  // them. Two submits leave one record.
  expect(shop.value("pos_employees")).toMatchObject([
    { employeeId: "EMP-001", name: "Ali", dateOfBirth: "1990-04-30", joinDate: "2025-03-31", department: "Sales" },
  ]);

  await press("View Details");
  await press("Delete");
  await press("Confirm deletion");
  await until(() =>
    expect(notices).toEqual(["Your role cannot delete on Employees. Ask an administrator to update your permissions."]),
  );
  // A refused deletion leaves the dialog open and the record in place.
  expect(document.querySelector("[role=dialog]")).not.toBeNull();
  expect(shop.value("pos_employees")).toHaveLength(1);
});
