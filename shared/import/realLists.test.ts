/*
 * Runs small lists through `matchSheet` and compares, column by column, which field their headers
 * fill. `filled` makes a sheet's headers and rows of plain lines of text, has them matched, and
 * writes the mapping out as one line in the order of the headers. The table holds the module, the
 * business type, the list and that expected line. Lists of products are read a second time with
 * their columns in the opposite order, and must give the opposite line: names and figures have to
 * decide there, not places. Lists of the other modules are read once, as they are written.
 */
import { expect, test } from "vitest";
import { SKIP } from "./matchColumns";
import { type ImportModule, matchSheet } from "./modules";

/** The fields that the columns of a list fill, in their order. */
function filled(module: ImportModule, business: string, [names = "", ...lines]: readonly string[]): string {
  // Headers are parted by a bar with a space on both sides, more strictly than the cells below, so
  // no name in a list may be left empty at its start or end. A slash or a dot inside a name parts
  // nothing: "Batch/Lot" stays one header. The whole text becomes the key of the column, both in
  // the rows and in the mapping. So two columns of one list can't have the same name: the later
  // cell would replace the earlier one in its row, and both places would show the same field.
  const headers = names.split(" | ");
  // The lines after the first become rows, and a list needs at least one where its figures are to
  // tell something. "Item | Qty | Rate | Box Rate" stands in the table twice with the same names.
  // With 12, 50 and 600 the quantity is what a box holds, as 12 × 50 is 600, and "Qty" fills
  // nothing. With 7 in place of 12 the product is 350, and "Qty" fills the stock. A changed figure
  // in a row can therefore change the expected line, even if no header does.
  const rows = lines.map((line) => {
    // The spaces around a bar are optional here, since neighbouring bars share the one between
    // them. Of "Kurta | | 2500 | 4" the first match takes the space before and after the first
    // bar, and the second bar then has none before it: the cells are "Kurta", "", "2500" and "4".
    // Parted by " | " alone, they would be "Kurta", "| 2500" and "4", with the price under the
    // wrong header. An empty cell at the start or the end of a line also comes out as an empty
    // text.
    const cells = line.split(/ ?\| ?/);
    // Cells belong to headers by place alone. A line with too few cells leaves undefined under its
    // last headers, and what a line has beyond them is dropped without a word, so a new line needs
    // as many cells as there are headers, with empty ones written out. Nothing is made a number
    // here: "Rs. 1,250", "60/-" and "#N/A" go on as texts, since reading them is part of what the
    // lists are to try out.
    return Object.fromEntries(headers.map((name, place) => [name, cells[place]]));
  });
  // For people and bills this is the result of `matchColumns` as it stands, and the business type
  // is not looked at, which is why their lists can give an empty one. Products go on from there:
  // name and stock are settled first, then false groups, prices and barcodes, each step working on
  // the mapping of the one before. Where no column is left for the name, that of the model takes
  // its place, or else the one that was matched as the name at first. An expected line shows only
  // the end of all this.
  const mapping = matchSheet({ headers, rows }, module, business);
  // The line follows the headers, not the order in which the mapping was filled. A skipped column
  // shows as a dash, so that it keeps its place: "name – stock" says that the second of three
  // columns fills nothing. A header that the mapping lacks altogether would be joined as an empty
  // text and leave two spaces in a row, which no expected line has, so it can't pass for a skipped
  // one. Keys of fields hold no spaces, and the turned comparison below counts on that.
  return headers.map((name) => (mapping[name] === SKIP ? "–" : mapping[name])).join(" ");
}

// A list is written as its line of headers and then its rows, and the last text has one word for
// each header: the key of a field, or a dash. In "Bill No | Bill Date | Total" of Sales, "Bill
// Date" is among the other names of `time`, "Total" is a label, and "Bill No" fits no field, which
// gives "– time total". The same kind of date fills `date` in Purchases, as the key there is
// another. The business type matters for products, whose fields depend on it, so one header can
// fill different fields in two trades.
test.each<[ImportModule, string, string[], string]>([
  // Names that were always known.
  ["Products", "grocery", ["Item Name | Barcode | Rate | Qty", "Tea | 89610 | 50 | 2"], "name sku price stock"],
  ["Products", "grocery", ["Code | Product | MRP | Purchase Rate", "7 | Tea | 50 | 40"], "sku name price cost"],
  ["Customers", "", ["Party Name | Mobile | Opening Balance", "Ali | 03001234567 | 500"], "name phone balance"],
  ["Sales", "", ["Order ID | Date / Time | Total", "1 | 2025-03-01 | 500"], "id time total"],
  ["Purchases", "", ["Supplier ID | Date | Total", "1 | 2025-03-01 | 500"], "supplierId date total"],
  ["Products", "grocery", ["Item | Price | Qty", "Tea | Rs. 1,250 | 2", "Milk | 60/- | 5"], "name price stock"],
  // Stock lists.
  [
    "Products",
    "grocery",
    ["Article | Sale Rate | Qty in Hand", "Tea | 1,250 | 12", "Milk | 60 | "],
    "name price stock",
  ],
  ["Products", "grocery", ["Item | S. Rate | Stock in Hand", "Tea | 50 | 12"], "name price stock"],
  ["Products", "grocery", ["Item | Opening Stock | Closing Stock", "Tea | 50 | 12"], "name – stock"],
  ["Products", "grocery", ["Item | Opening Stock", "Tea | 50"], "name stock"],
  ["Products", "grocery", ["Item | Current Stock | Stock", "Tea | 50 | 12"], "name – stock"],
  ["Products", "cosmetics", ["Product | Stock | Cost value | Retail Total", "Soap | 5 | 400 | 500"], "name stock – –"],
  ["Products", "cosmetics", ["Product | Qty | Cost Amount", "Soap | 5 | 400"], "name stock –"],
  [
    "Products",
    "cosmetics",
    [
      "SKU | Product | Current stock | Unit cost | Stock cost value | Unit sale price",
      "S1 | Soap | 5 | 80 | 400 | 100",
    ],
    "sku name stock cost – price",
  ],
  [
    "Products",
    "pharmacy",
    ["Item Description | B.No | Exp | T.P. | M.R.P.", "Panadol | PN1 | 05/28 | 2 | 3"],
    "name attr:batch_no attr:expiry_date cost price",
  ],
  ["Products", "cosmetics", ["Product | Shade No. | Rate", "Lipstick | 05 | 900"], "name attr:shade price"],
  ["Products", "cosmetics", ["Product | Colour Name | Rate", "Lipstick | Ruby | 900"], "name attr:shade price"],
  ["Products", "footwear", ["Article | Name | Sale Rate", "1042 | Khussa | 900"], "– name price"],
  ["Products", "footwear", ["Article | Sale Rate", "1042 | on request"], "– –"],
  ["Products", "footwear", ["Product | Details | Sale Price", "1042 | 8 / Black | 900"], "name – price"],
  // What shopkeepers call the columns of a list of their own.
  [
    "Products",
    "grocery",
    ["S.No | Item | Company | Bar Code | Buying Rate | Rate | Pcs in shop", "1 | Tea | Tapal | 89610 | 590 | 650 | 15"],
    "– name brand sku cost price stock",
  ],
  [
    "Products",
    "grocery",
    ["Code | Items | Barcode No | Kharid | Selling Rate | Available Stock", "7 | Tea | 89610 | 590 | 650 | 15"],
    "– name sku cost price stock",
  ],
  // Khatas.
  ["Customers", "", ["Customer | Cell No | Dues", "Ali | 0300-1234567 | 500"], "name phone balance"],
  ["Suppliers", "", ["Supplier | Contact No | Baqaya", "Ali | 3.00123E+9 | -500"], "name phone balance"],
  ["Customers", "", ["Supplier | Name | Amount Due", "Karim | Ali | 500"], "– name balance"],
  ["Suppliers", "", ["Supplier | Phone | Payable", "Ali | 3001234567 | 500"], "name phone balance"],
  ["Customers", "", ["Name | Payable | Receivable", "Ali | 0 | 500"], "name – balance"],
  ["Customers", "", ["Name | Due | Balance", "Ali | 2025-03-01 | 500"], "name – balance"],
  ["Customers", "", ["Name | Due", "Ali | 12-Mar-25", "Sana | 500", "Omar | 13/03/2025"], "name –"],
  ["Customers", "", ["Name | Opening Balance | Closing Balance", "Ali | 500 | 900"], "name – balance"],
  ["Customers", "", ["Name | Opening Balance | Current Balance", "Ali | 500 | 900"], "name – balance"],
  // Bills.
  ["Sales", "", ["Bill No | Bill Date | Total", "1 | 2025-03-01 | 500"], "– time total"],
  ["Sales", "", ["Invoice Date | Time | Total", "03/01/2025 | 14:30 | 500"], "time – total"],
  ["Sales", "", ["Date | Time | Total", "2025-03-01 | 2025-03-01 14:30 | 500"], "– time total"],
  ["Sales", "", ["Time | Total", "14:30 | 500"], "time total"],
  ["Purchases", "", ["Supplier ID | Invoice Date | Total", "1 | 1 March 2025 | 500"], "supplierId date total"],
  // What heads the ids of products in one list, and their categories in another.
  [
    "Products",
    "garments",
    ["Name | Product Group", "Kurta | Men", "Shirt | Men", "Frock | Girls", "Skirt | Girls", "Cap | Men"],
    "name category",
  ],
  [
    "Products",
    "garments",
    ["Name | Product Group | Category", "Kurta | Men | Eid", "Shirt | Men | Eid"],
    "name – category",
  ],
  ["Products", "garments", ["Name | productGroup", "Kurta | K", "Kurta | K", "Shirt | S"], "name productGroup"],
  ["Products", "garments", ["Name | Product Group ID", "Kurta S | K", "Kurta M | K"], "name productGroup"],
  ["Products", "garments", ["Name | Product Group", "Kurta | 12", "Shirt | 12"], "name productGroup"],
  // Suppliers' lists: what the shop pays, what it takes, and what the supplier lets off.
  [
    "Products",
    "other",
    ["Item | Size | Rate | Discount | Retail", "PVC Elbow | 1 | 720 | 5% | 1,000", "PVC Elbow | 2 | 90 | 5% | 120"],
    "name attr:variant cost – price",
  ],
  ["Products", "other", ["Item | Retail | Rate", "Tap | 1000 | 720"], "name price cost"],
  [
    "Products",
    "other",
    ["Item | Type | Size (mm) | Price | MRP", "Tap | Brass | 20 | 720 | 900"],
    "name – attr:variant cost price",
  ],
  ["Products", "other", ["Item | Rate | MRP", "Tap | 720 | 0", "Pipe | 90 | "], "name price –"],
  ["Products", "other", ["Item | Rate | Retail | Discount", "Tap | 8640 | 1000 | 5"], "name – price –"],
  [
    "Products",
    "other",
    ["Item | Wholesale Rate | MRP | Discount | Stk", "Tap | 720 | 900 | 5 | 4"],
    "name attr:wholesale_price price – stock",
  ],
  ["Products", "other", ["Item | MRP (Rs.) | Disc % | Net Rate", "Tap | 900 | 20 | 720"], "name price – cost"],
  ["Products", "other", ["Item | Retail | Discount | Net", "Tap | 900 | 180 | 720"], "name price – cost"],
  [
    "Products",
    "pharmacy",
    [
      "Product | Packing | T.P. | Retailer Margin | Discount | Net Rate | M.R.P. Rs.",
      "Panadol | 10s | 85 | 15 | 2 | 83 | 100",
    ],
    "name – – – – cost price",
  ],
  [
    "Products",
    "grocery",
    ["Sr# | Description | Size | Packing | Trade Price | Retail Price", "1 | Tea | 190 g | 24 | 310 | 340"],
    "– name attr:pack_size – cost price",
  ],
  [
    "Products",
    "grocery",
    ["Item | Pack Size | Size | Trade Rate | MRP", "Tea | 190 g | S | 310 | 340"],
    "name attr:pack_size – cost price",
  ],
  [
    "Products",
    "agri",
    ["Product | Size | Dealer Price | Retail", "Urea | 50 kg | 4300 | 4500"],
    "name attr:pack_size cost price",
  ],
  [
    "Products",
    "electronics",
    ["Model Name | Item | Size | Price | Sale Price", "X | LED TV | 43 | 70000 | 82000"],
    "– name attr:spec cost price",
  ],
  [
    "Products",
    "electronics",
    ["Model | Spec | IMEI | Dealer Price | Retail", "Galaxy A15 | 6/128 | 356938035643801 | 41000 | 45000"],
    "name attr:spec attr:serial_imei cost price",
  ],
  [
    "Products",
    "pharmacy",
    ["Sr# | Product Description | Company | Pack | T.P | M.R.P", "1 | Panadol | GSK | 200's | 510 | 600"],
    "– name brand – cost price",
  ],
  // Shops' own, and those of their programs.
  ["Products", "grocery", ["Item | Cost Price | Rate | MRP", "Tea | 300 | 330 | 340"], "name cost price –"],
  [
    "Products",
    "grocery",
    ["Item | MRP | Price | Purchase Rate | Discount", "Tea | 340 | 330 | 300 | 5"],
    "name – price cost discount",
  ],
  ["Products", "grocery", ["Item | Price | Buying Price | Sale Rate", "Tea | 340 | 300 | 330"], "name – cost price"],
  [
    "Products",
    "garments",
    ["Name | Sale price | Regular price | Stock", "Kurta | | 2500 | 4", "Cap | 400 | 500 | 2"],
    "name – price stock",
  ],
  [
    "Products",
    "garments",
    ["Name | Price | Sale Price | Stock", "Kurta | 2500 | | 4", "Cap | 500 | 400 | 2", "Shawl | 900 | | 1"],
    "name price – stock",
  ],
  [
    "Products",
    "garments",
    ["Name | Price | Discount | Sale Price", "Kurta | 2500 | 500 | 2000", "Cap | 500 | 0 | 500"],
    "name – – price",
  ],
  [
    "Products",
    "garments",
    ["Item name | Sale Price | Purchase price | Discount | Opening stock quantity", "Kurta | 2500 | 2000 | 100 | 3"],
    "name price cost discount stock",
  ],
  ["Products", "garments", ["Name | Rate | Discount", "Kurta | 2500 | 100"], "name price discount"],
  [
    "Products",
    "garments",
    ["Name | Cost | Price | Discount | Sale Price", "Kurta | 1500 | 2500 | 20% | 2000"],
    "name cost – – price",
  ],
  // Off what the shop pays, the discount is its supplier's.
  [
    "Products",
    "grocery",
    [
      "Item | Purchase Price | Discount | Net Cost | Sale Price",
      "Tea | 100 | 10 | 90 | 120",
      "Salt | 50 | 0 | 50 | 60",
    ],
    "name – – cost price",
  ],
  [
    "Products",
    "grocery",
    ["Item | Purchase Rate | Discount % | Net Rate | Sale Rate", "Tea | 200 | 10 | 180 | 240"],
    "name – – cost price",
  ],
  ["Products", "pharmacy", ["Item | T.P. | Purchase Price | MRP", "Panadol | 85 | 80 | 100"], "name – cost price"],
  ["Products", "garments", ["Name | Cost | Discount | Price", "Kurta | 2500 | 500 | 2000"], "name – – price"],
  [
    "Products",
    "grocery",
    ["Name | Price | Cost | Wholesale Price | Discount", "Tea | 50 | 0 | 45 | 5"],
    "name price cost attr:wholesale_price discount",
  ],
  // What people call the same: many words, words written together, as of several, and in Roman Urdu.
  ["Products", "garments", ["Item | Buy Price | Price | Stock", "Kurta | 2000 | 2500 | 4"], "name cost price stock"],
  [
    "Products",
    "pharmacy",
    ["Name of medicine | Prices (Rs) | Quantity in Stock", "Brufen | 90 | 4"],
    "name price stock",
  ],
  ["Products", "other", ["product_names | product_price | stock_level", "Tap | 90 | 4"], "name price stock"],
  [
    "Products",
    "other",
    ["itemname | ProductPrice | purchaseprice | closingstock", "Tap | 90 | 70 | 4"],
    "name price cost stock",
  ],
  [
    "Products",
    "grocery",
    ["Naam | Khareed Qeemat | Farokht Qeemat | Udhaar Rate", "Tea | 40 | 50 | 55"],
    "name cost price –",
  ],
  [
    "Products",
    "grocery",
    ["Item | P. Rate | S. Rate | Whole Sale Price", "Tea | 40 | 50 | 45"],
    "name cost price attr:wholesale_price",
  ],
  ["Products", "garments", ["Article Name | Whole Sale Rate | Retail Rate", "Kurta | 2000 | 2500"], "name cost price"],
  [
    "Products",
    "grocery",
    ["Stock Item | Price/Doz | Price/Pc | Closing", "Eggs | 300 | 26 | 60"],
    "name – price stock",
  ],
  [
    "Products",
    "cosmetics",
    ["Product Line | Item Desc. | T.P | R.P", "Gold | Lipstick | 400 | 500"],
    "– name cost price",
  ],
  [
    "Products",
    "electronics",
    [
      "Handset | IMEI-1 | IMEI-2 | D.P | W/S | RP",
      "Galaxy A15 | 356938035643801 | 356938035643819 | 41000 | 42000 | 45000",
    ],
    "name attr:serial_imei – cost – price",
  ],
  [
    "Products",
    "grocery",
    ["ItemName | PurRate | SaleRate | WSRate | BalQty", "Tea | 342 | 380 | 365 | 24"],
    "name cost price attr:wholesale_price stock",
  ],
  [
    "Products",
    "grocery",
    ["Saman | Thok Rate | Bikri Rate | Mojood", "Tea | 342 | 380 | 24"],
    "name attr:wholesale_price price stock",
  ],
  [
    "Products",
    "pharmacy",
    ["Item | B.No | EXP.DT | Bonus Qty | Inv. Price | Consumer Price", "Brufen | B1 | 05/28 | 2 | 85 | 100"],
    "name attr:batch_no attr:expiry_date – cost price",
  ],
  [
    "Products",
    "pharmacy",
    [
      "Item Barcode | Medicine | Batch/Lot | Exp (MM/YY) | UOM | MRP",
      "8961014001011 | Brufen | B1 | 05/28 | Strip | 100",
    ],
    "sku name attr:batch_no attr:expiry_date pattr:unit price",
  ],
  // What is no price, no count and no name, though it sounds like one.
  [
    "Products",
    "grocery",
    ["Item | Ctn Qty | Ctn Rate | Pcs MRP | Pcs Rate", "Tea | 24 | 8208 | 380 | 342", "Salt | 20 | 1160 | 70 | 58"],
    "name attr:carton_qty – price cost",
  ],
  ["Products", "grocery", ["Item | Net Weight | Tax Rate | MRP incl. tax", "Tea | 190 | 18 | 50"], "name – – price"],
  [
    "Products",
    "grocery",
    ["Item | Purchase | Sale | Balance | Rate", "Tea | 24 | 12 | 30 | 50"],
    "name – – stock price",
  ],
  ["Products", "grocery", ["Item | Old Price | New Price | Profit Rate", "Tea | 50 | 45 | 5"], "name – price –"],
  ["Products", "grocery", ["Item | Carton Rate | Our Price | Box Price", "Tea | 960 | 50 | 480"], "name – price –"],
  ["Products", "grocery", ["Supplier Name | Products | Sale Qty | In Stock", "Ali | Tea | 9 | yes"], "– name – –"],
  ["Products", "grocery", ["Description | Items | Stock In | Available Qty", " | Tea | 24 | 12"], "– name – stock"],
  // What their figures say.
  [
    "Products",
    "grocery",
    ["Item | Qty | Rate | Cost", "Tea | 24 | 50 | 1200", "Milk | 1 | 60 | 60"],
    "name stock price –",
  ],
  ["Products", "grocery", ["Item | Qty | Rate | Price", "Tea | 24 | 50 | 1200"], "name stock price –"],
  ["Products", "grocery", ["Item | Qty | Cost | Price", "Tea | 2 | 50 | 100"], "name stock cost price"],
  [
    "Products",
    "grocery",
    ["Item | MRP | Pc Rate | Ctn Rate | Pcs", "Tea | 400 | 360 | 8640 | 24", "Salt | 75 | 62 | 1240 | 20"],
    "name price cost – attr:carton_qty",
  ],
  ["Products", "other", ["Item | Qty | Rate | Box Rate", "Tap | 12 | 50 | 600"], "name – price –"],
  ["Products", "other", ["Item | Qty | Rate | Box Rate", "Tap | 7 | 50 | 600"], "name stock price –"],
  ["Products", "grocery", ["Item | Cost | TP | MRP", "Tea | 960 | 40 | 50"], "name – cost price"],
  ["Products", "grocery", ["Item | Shop Rate | Company Rate", "Tea | 50 | 40"], "name price –"],
  ["Products", "grocery", ["Item | T.P | Rate | MRP", "Tea | 42 | 40 | 50"], "name cost – price"],
  ["Products", "grocery", ["Item | D.P | Net Rate | Cons. Price", "Tea | 42 | 40 | 50"], "name – cost price"],
  ["Products", "grocery", ["Item | Purchase Rs. | Sale Rs. | Balance Rs.", "Tea | 40 | 50 | 480"], "name cost price –"],
  ["Products", "grocery", ["Item | Dist. Price | Bazar Rate", "Tea | 40 | 50"], "name – price"],
  [
    "Products",
    "grocery",
    ["Item | Sale Price | Price | Cost", "Tea | | 50 | 40", "Milk | 0 | 60 | 50"],
    "name – price cost",
  ],
  ["Products", "grocery", ["Item | Price | MRP | Purchase Price", "Tea | $50 | $60 | "], "name cost price –"],
  // What nobody can know by its name fills nothing.
  ["Products", "grocery", ["Item | Op. Qty | Cl. Qty", "Tea | 24 | 12"], "name – stock"],
  ["Products", "grocery", ["Item | Op. Qty | Rate", "Tea | 24 | 50"], "name – price"],
  ["Products", "grocery", ["Item | Previous Stock | Remaining Stock", "Tea | 24 | 12"], "name – stock"],
  ["Products", "grocery", ["Item | Shop Stock | Total Stock", "Tea | 24 | 36"], "name – stock"],
  ["Products", "grocery", ["Item | System Qty | Physical Qty", "Tea | 24 | 23"], "name – stock"],
  ["Products", "grocery", ["Item | Pcs/Jar | Critical Stock | Rate", "Toffee | 50 | 5 | 10"], "name – – price"],
  ["Products", "grocery", ["Item | Stock | Rate | Ctn Rate", "Tea | 24 | 50 | 1200"], "name stock price –"],
  ["Products", "grocery", ["Item | Closing Stock | Rate | Ctn Rate", "Tea | 24 | 50 | 1200"], "name stock price –"],
  // Of several prices, the one whose name is known whole.
  [
    "Products",
    "grocery",
    ["Item | Min Sale Price | Last Sale Rate | Retail Price", "Tea | 45 | 48 | 50"],
    "name – – price",
  ],
  ["Products", "grocery", ["Item | Freight Cost | Purchase Price | Rate", "Tea | 2 | 40 | 50"], "name – cost price"],
  ["Products", "grocery", ["Item | Production Cost | Special Sale Rate", "Tea | 40 | 50"], "name cost price"],
  ["Products", "grocery", ["Item | Price | Offer Price", "Tea | 50 | 45"], "name price –"],
  ["Products", "grocery", ["Item | Price incl. tax | Offer Price", "Tea | 59 | 50"], "name price –"],
  ["Products", "grocery", ["Item | Previous Rate | Rate", "Tea | 55 | 50"], "name – price"],
  ["Products", "electronics", ["Handset | Instalment Price | Cash Price", "A15 | 60000 | 50000"], "name – price"],
  // Off a shop's own price, the discount is its own.
  [
    "Products",
    "garments",
    ["Name | Price | Discount | Net Price", "Kurta | 2500 | 500 | 2000", "Cap | 500 | 0 | 500"],
    "name price discount –",
  ],
  [
    "Products",
    "garments",
    ["Name | Rate | Discount | Final Rate", "Kurta | 2500 | 500 | 2000"],
    "name price discount –",
  ],
  [
    "Products",
    "garments",
    ["Name | Cost | Sale Price | Discount | Net", "Kurta | 1500 | 2500 | 500 | 2000"],
    "name cost price discount –",
  ],
  [
    "Products",
    "grocery",
    ["Item | MRP | Disc % | Sale Price | Cost", "Tea | 50 | 10 | 45 | 40"],
    "name – – price cost",
  ],
  ["Products", "grocery", ["Item | New Sale Price | MRP", "Tea | 45 | 50"], "name price –"],
  [
    "Products",
    "other",
    ["Item | MRP | Rate | Discount | Net Rate", "Tap | 900 | 720 | 36 | 684"],
    "name – price – cost",
  ],
  ["Products", "garments", ["Name | Price | Discount | Net Price", "Cap | 500 | 0 | 500"], "name price – –"],
  ["Products", "garments", ["Name | Discount | Net Sale Rate", "Cap | 50 | 450"], "name – price"],
  ["Products", "garments", ["Name | Price | Sale | Return | Net Sale", "Cap | 500 | 9 | 2 | 7"], "name price – – –"],
  // In percent, it would come in as rupees.
  ["Products", "garments", ["Name | Price | Discount | Net Price", "Kurta | 2500 | 20 | 2000"], "name price – –"],
  // Cells without a figure.
  [
    "Products",
    "grocery",
    ["Item | Price | Qty", "Tea | #N/A | #N/A", "Milk | 60 | 5", "Salt | Coming soon | 2", "Ghee | #DIV/0! | #N/A"],
    "name price stock",
  ],
  // Phones.
  ["Products", "electronics", ["Brand Name | Model | Price", "Samsung | Galaxy A15 | 50000"], "– name price"],
  ["Products", "other", ["Brand Name | Model | Price", "Samsung | Galaxy A15 | 50000"], "– name price"],
  [
    "Products",
    "pharmacy",
    ["Brand Name | Generic Name | Price", "Panadol | Paracetamol | 50"],
    "name pattr:formula price",
  ],
  // Barcodes, by whatever name.
  [
    "Products",
    "grocery",
    ["Item | Latest Barcode | Price", "Tea | 8906014764711 | 50", "Milk | 5901234123457 | 60", "Salt | | 20"],
    "name sku price",
  ],
  ["Products", "other", ["Title | ISBN | Price", "Atlas | 9780306406157 | 50"], "name sku price"],
  ["Products", "other", ["Title | UPC Code | Price", "Atlas | 036000291452 | 50"], "name sku price"],
  ["Products", "other", ["Title | Ref | Price", "Atlas | 9780306406158 | 50"], "name – price"],
  // A trade's own prices.
  [
    "Products",
    "agri",
    ["Product | Cost | Dealer Price | Retail | Credit Price", "Urea | 4200 | 4300 | 4500 | 4700"],
    "name cost attr:wholesale_price price attr:udhaar_price",
  ],
])("%s of %s: %j fill %s", (module, business, list, fields) => {
  // The whole line is compared, so a column that fills a field without need fails as surely as one
  // that is missed. For "Item | Price | Offer Price" it isn't enough that "Price" fills the price:
  // the offer has to stay a dash. This reading comes first and covers all modules. When it fails,
  // the test ends here and the turned list is not tried, so a failure in the last line means that
  // the list was matched as expected in its written order and only the order of its columns made
  // the difference.
  expect(filled(module, business, list)).toBe(fields);
  // Turns the cells within each line and leaves the lines in their order, so the headers stay on
  // top and a cell stays under its own header, provided that all lines have equally many cells.
  // The optional spaces are needed for empty cells here, too: "Kurta | | 2500 | 4" becomes "4 |
  // 2500 |  | Kurta", now with two spaces between the bars, and `filled` reads the empty cell from
  // that again. Joining with a space on both sides of the bar gives the headers the form that they
  // are parted by.
  const turned = list.map((line) =>
    line
      .split(/ ?\| ?/)
      .reverse()
      .join(" | "),
  );
  // The expected line is turned word by word, which works because a key or a dash is one word and
  // stands for one column. "Item | Qty | Rate | Cost" with 24, 50 and 1200 expects "name stock
  // price –", and from the last column to the first "– price stock name": the cost is still the
  // total of 24 × 50, wherever it stands. A rule that takes the first of two likely columns would
  // pass above and fail here. For the other modules nothing is said about a changed order, so a
  // list of theirs may depend on it.
  if (module === "Products") expect(filled(module, business, turned)).toBe(fields.split(" ").reverse().join(" "));
});
