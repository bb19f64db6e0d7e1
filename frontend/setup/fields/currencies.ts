/**
 * Holds the fixed list of currencies and finds a symbol by its code. The code is the key: a lookup
 * takes the first match, so each code may stand on the list just once. Symbols are no key, since
 * PKR and NPR share one and so do JPY and CNY. The order matters as well, because the first entry
 * is the one proposed.
 */
export interface Currency {
  code: string;
  name: string;
  symbol: string;
}

const currency = (code: string, name: string, symbol: string): Currency => ({ code, name, symbol });

/** What a shop can count in; the first one is proposed. */
export const CURRENCIES: readonly Currency[] = [
  currency("PKR", "Pakistani Rupee", "₨"),
  currency("USD", "US Dollar", "$"),
  currency("EUR", "Euro", "€"),
  currency("GBP", "British Pound Sterling", "£"),
  currency("AED", "UAE Dirham", "\u062f.\u0625"),
  currency("SAR", "Saudi Riyal", "\ufdfc"),
  currency("INR", "Indian Rupee", "₹"),
  currency("BDT", "Bangladeshi Taka", "৳"),
  currency("LKR", "Sri Lankan Rupee", "Rs"),
  currency("NPR", "Nepalese Rupee", "₨"),
  currency("AFN", "Afghan Afghani", "\u060b"),
  currency("IQD", "Iraqi Dinar", "\u0639.\u062f"),
  currency("IRR", "Iranian Rial", "\ufdfc"),
  currency("JOD", "Jordanian Dinar", "\u062f.\u0627"),
  currency("KWD", "Kuwaiti Dinar", "\u062f.\u0643"),
  currency("OMR", "Omani Rial", "\u0631.\u0639"),
  currency("QAR", "Qatari Riyal", "\u0631.\u0642"),
  currency("TRY", "Turkish Lira", "₺"),
  currency("EGP", "Egyptian Pound", "E£"),
  currency("NGN", "Nigerian Naira", "₦"),
  currency("ZAR", "South African Rand", "R"),
  currency("KES", "Kenyan Shilling", "KSh"),
  currency("GHS", "Ghanaian Cedi", "₵"),
  currency("CAD", "Canadian Dollar", "CA$"),
  currency("AUD", "Australian Dollar", "A$"),
  currency("JPY", "Japanese Yen", "¥"),
  currency("CNY", "Chinese Yuan", "¥"),
  currency("MYR", "Malaysian Ringgit", "RM"),
  currency("SGD", "Singapore Dollar", "S$"),
  currency("IDR", "Indonesian Rupiah", "Rp"),
  currency("PHP", "Philippine Peso", "₱"),
  currency("THB", "Thai Baht", "฿"),
];

/** The symbol of a currency's code; a code that is not on the list stands for itself. */
export function currencySymbol(code: string): string {
  // "KES" gives "KSh", while "XYZ" is not found and comes back as "XYZ". The comparison is exact,
  // so "pkr" in small letters is not found either.
  return CURRENCIES.find((each) => each.code === code)?.symbol ?? code;
}
