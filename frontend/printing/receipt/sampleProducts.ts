/*
 * Holds the made-up goods that sample receipts are filled with, by trade. Each trade has three
 * complete lines and a longer list of bare names. A basket takes the complete lines first; beyond
 * them it goes round the same three again for price, quantity and details, and takes only the name
 * from the list. Both tables are keyed by `SampleBusiness`, so a new trade does not compile until
 * it has an entry in each.
 */
import type { ReceiptLine } from "./receiptData";

/** The trades that receipt designs are shown with. */
export type SampleBusiness =
  "general" | "garments" | "footwear" | "pharmacy" | "grocery" | "agri" | "electronics" | "cosmetics" | "wholesale";

/**
 * The total is left out on purpose: `line` works it out, and no sample can contradict its own
 * price and quantity.
 */
type Details = Partial<Pick<ReceiptLine, "size" | "unit" | "discount">>;

/**
 * Builds a line whose total is price times quantity, rounded to whole rupees: 2.5 kg of rice at
 * 420 comes to 1050. The discount is per unit and is not taken off the total, because the price is
 * already what the customer pays. So the suit at 4200 with a discount of 300 still totals 4200,
 * and the 300 only counts towards what was saved. Details are spread last and replace the discount
 * of 0.
 */
const line = (name: string, sku: string, qty: number, price: number, details: Details = {}): ReceiptLine => ({
  name,
  sku,
  qty,
  price,
  discount: 0,
  total: Math.round(price * qty),
  ...details,
});

/**
 * Exactly three lines for each trade, as many as a sample receipt has by default. For garments,
 * footwear and cosmetics the size text is also split at " / " into size and colour for the product
 * code, so "M / Black" gives both and "Shade 02" only a size. Other trades may use the same
 * separator freely, as agri does for its registration numbers, since their text is printed but not
 * split. The order matters: the fourth line of a basket borrows the figures of the first, the
 * fifth those of the second.
 */
export const SAMPLE_LINES: Readonly<Record<SampleBusiness, readonly ReceiptLine[]>> = {
  garments: [
    line("Lawn Suit 3-Piece", "LS-1042", 1, 4200, { size: "M / Black", discount: 300 }),
    line("Cotton Shirt", "CS-2210", 2, 1500, { size: "L / White" }),
    line("Scarf", "DP-0187", 1, 850),
  ],
  footwear: [
    line("Oxford Formal Shoe", "FW-3011", 1, 4800, { size: "42 / Black", discount: 300 }),
    line("Kids School Shoe", "FW-1207", 2, 2200, { size: "33 / Black" }),
    line("Sports Socks (Pair)", "FW-0450", 3, 250),
  ],
  pharmacy: [
    line("Panadol 500mg Strip", "PH-1001", 2, 60),
    line("Amoxil 500mg Capsule", "PH-2330", 10, 35, { discount: 2 }),
    line("ORS Sachet", "PH-0770", 3, 40),
  ],
  wholesale: [
    line("Basmati Rice Carton", "WH-1001", 12, 4200, { unit: "carton", discount: 100 }),
    line("Cooking Oil Case", "WH-2210", 8, 6480, { unit: "case", discount: 80 }),
    line("Milk Pack Case", "WH-0187", 10, 3480, { unit: "case" }),
  ],
  general: [
    line("Household Item", "GN-1001", 2, 450),
    line("Kitchen Set", "GN-2210", 1, 1250, { discount: 50 }),
    line("Storage Box", "GN-0187", 3, 300),
  ],
  agri: [
    line("Urea 50 kg", "AG-1001", 2, 4500, { size: "50 kg / Reg FR-1123" }),
    line("Emamectin 1.9% EC", "AG-2210", 1, 1250, {
      size: "400 ml · B-2417 · 09/2028 / Reg 07-2019",
      discount: 50,
    }),
    line("Wheat Seed Akbar-19", "AG-0187", 1, 3800, { size: "50 kg · Lot W-77" }),
  ],
  grocery: [
    line("Basmati Rice", "GR-1001", 2.5, 420, { unit: "kg" }),
    line("Cooking Oil 1L", "GR-2210", 2, 540, { discount: 20 }),
    line("Milk Pack 1L", "GR-0187", 3, 290),
  ],
  electronics: [
    line("Samsung Galaxy A15", "EL-9001", 1, 52000, { size: "IMEI 3512…4417 / Warranty till 29-09-2027" }),
    line("Fast Charger 25W", "EL-2210", 1, 1800),
    line("Phone Cover", "EL-0187", 2, 600),
  ],
  cosmetics: [
    line("Foundation (Natural)", "CM-1042", 1, 2400, { size: "Shade 02", discount: 200 }),
    line("Lipstick", "CM-2210", 2, 950, { size: "Rose" }),
    line("Face Wash 100ml", "CM-0187", 1, 750),
  ],
};

/**
 * Splits at a comma with a space, so no name may contain that pair. Where a list runs over several
 * strings, each piece but the last must end with the separator, or the names on both sides of the
 * break become one.
 */
const names = (list: string): readonly string[] => list.split(", ");

/** What a longer sample basket holds after the three lines above. */
export const SAMPLE_PRODUCT_NAMES: Readonly<Record<SampleBusiness, readonly string[]>> = {
  general: names(
    "Water Bottle, Wall Clock, Plastic Stool, Steel Bucket, Laundry Basket, Door Mat, Table Lamp, Extension Cord, " +
      "Lunch Box, Tea Flask, Umbrella, Photo Frame, Hand Towel, Cutting Board, Dinner Plate, Glass Jug, Broom",
  ),
  garments: names(
    "Denim Jeans, Polo Shirt, Embroidered Kurta, Shalwar Kameez, Silk Dupatta, Winter Shawl, Wool Sweater, " +
      "Formal Trousers, Waistcoat, Printed Kurti, Kids Frock, Hooded Jacket, T-Shirt, Night Suit, Cotton Vest, " +
      "Leather Belt, School Uniform",
  ),
  footwear: names(
    "Running Shoe, Leather Sandal, Peshawari Chappal, Bath Slippers, Canvas Sneaker, Ladies Pump, Khussa, " +
      "Ankle Boot, Loafer, Kids Sandal, Football Boot, Walking Shoe, Bridal Heel, Flip Flops, Shoe Polish, " +
      "Insole (Pair), Shoe Laces",
  ),
  pharmacy: names(
    "Paracetamol Syrup, Ibuprofen 400mg Tablet, Cetirizine 10mg Tablet, Omeprazole 20mg Capsule, Cough Syrup, " +
      "Vitamin C Tablet, Calcium Tablet, Antiseptic Liquid, Cotton Roll, Crepe Bandage, Digital Thermometer, " +
      "Eye Drops, Nasal Spray, Antacid Suspension, Glucose Powder, Surgical Mask, Insulin Syringe",
  ),
  grocery: names(
    "White Sugar, Whole Wheat Flour, Red Lentils, Black Tea, Iodized Salt, Turmeric Powder, Chickpeas, " +
      "Washing Powder, Bath Soap, Toothpaste, Tomato Ketchup, Plain Biscuits, Brown Bread, Farm Eggs, " +
      "Mineral Water, Frozen Peas, Dishwashing Liquid",
  ),
  agri: names(
    "DAP 50 kg, SOP Potash 50 kg, NPK 25 kg, Zinc Sulphate 10 kg, Boron 1 kg, Glyphosate 1 L, Imidacloprid 250 ml, " +
      "Mancozeb 500 g, Lambda 2.5% EC, Cotton Seed, Hybrid Maize Seed, Rice Seed Super Basmati, Berseem Seed, " +
      "Knapsack Sprayer, Hand Hoe, Rubber Gloves, Face Mask",
  ),
  electronics: names(
    "USB-C Cable, Wireless Earbuds, Power Bank 10000mAh, Bluetooth Speaker, Smart Watch, Memory Card 64GB, " +
      "Screen Protector, LED Bulb 12W, Wall Charger, Car Charger, Wi-Fi Router, Computer Mouse, Keyboard, " +
      "USB Drive 32GB, Pedestal Fan, Electric Iron, Extension Board",
  ),
  cosmetics: names(
    "Mascara, Nail Polish, Face Powder, Eye Liner, Blush, Sunscreen SPF 50, Night Cream, Rose Water, Hair Serum, " +
      "Shampoo, Conditioner, Body Lotion, Perfume 50ml, Hair Colour, Face Mask Sheet, Lip Balm, Makeup Remover",
  ),
  wholesale: names(
    "White Sugar Sack, Wheat Flour Bag, Red Lentils Sack, Black Tea Carton, Iodized Salt Carton, " +
      "Turmeric Powder Carton, Chickpeas Sack, Washing Powder Carton, Bath Soap Carton, Toothpaste Carton, " +
      "Tomato Ketchup Case, Plain Biscuits Carton, Brown Bread Crate, Farm Eggs Crate, Mineral Water Case, " +
      "Frozen Peas Carton, Dishwashing Liquid Case",
  ),
};
