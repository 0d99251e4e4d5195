/*
 * Turns a compact table of medications into a sorted list of `Medication` objects, once, when the
 * module is loaded. Each entry is a short tuple with its routes in a single text; the final
 * mapping splits the routes and reads the dose unit out of the dose range, so the unit is never
 * entered separately.
 */
import type { Medication } from './medications';

/**
 * Routes are separated by exactly one space, as a second one would produce an empty route. Notes
 * come after the dose range, so an entry with notes but no range needs `undefined` between them,
 * as the eye wash has. A name alone doesn't identify an entry: aspirin is listed both as "als" and
 * as "otc", with different doses.
 */
type Entry = [name: string, type: Medication['type'], routes: string, doseRange?: string, notes?: string];

/** For a phone that hasn't read the firm's own list yet. */
const ENTRIES: Entry[] = [
  ['Acetaminophen (Tylenol)', 'otc', 'PO', '325–1000 mg'],
  ['Adenosine', 'als', 'IV', '6–12 mg'],
  ['Albuterol', 'als', 'IN IV', '2.5 mg'],
  ['Amiodarone', 'als', 'IV', '150–300 mg'],
  ['Antacid (generic)', 'otc', 'PO', '10–20 mL'],
  ['Aspirin', 'als', 'PO', '324–325 mg'],
  ['Aspirin', 'otc', 'PO', '81–325 mg'],
  ['Atropine', 'als', 'IV IM', '0.5–1 mg'],
  ['Bismuth Subsalicylate (Pepto-Bismol)', 'otc', 'PO', '30 mL'],
  ['Calcium Carbonate (Tums)', 'otc', 'PO', '500–1000 mg'],
  ['Cetirizine (Zyrtec)', 'otc', 'PO', '10 mg'],
  ['Dextrose 5% in Water (D5W)', 'als', 'IV', '250–500 mL'],
  ['Dextrose 50%', 'als', 'IV', '25–50 g'],
  ['Diazepam', 'als', 'IV IM', '5–10 mg'],
  ['Diltiazem', 'als', 'IV', '15–20 mg'],
  ['Diphenhydramine (Benadryl OTC)', 'otc', 'PO', '25–50 mg'],
  ['Diphenhydramine (Benadryl)', 'als', 'IV IM PO', '25–50 mg'],
  ['Droperidol', 'als', 'IV IM', '2.5–5 mg'],
  ['Electrolyte Solution (Oral Rehydration)', 'otc', 'PO', '500–1000 mL'],
  [
    'Epinephrine (Anaphylaxis)',
    'als',
    'IM IV',
    '0.3–0.5 mg IM',
    'Anterolateral thigh, auto-injector preferred',
  ],
  ['Epinephrine (Cardiac)', 'als', 'IV IM', '1 mg', 'Cardiac arrest dose: 1 mg IV q3-5 min'],
  ['Eye Wash (saline)', 'otc', 'Topical', undefined, 'Flush affected eye(s) for 15 minutes'],
  ['Famotidine (Pepcid)', 'otc', 'PO', '10–20 mg'],
  ['Fentanyl', 'als', 'IV IM IN', '1–2 mcg/kg'],
  ['Glucagon', 'als', 'IM', '1 mg'],
  ['Haloperidol', 'als', 'IM IV', '5–10 mg'],
  ['Hydrocortisone Cream 1%', 'otc', 'Topical'],
  ['Hydroxocobalamin', 'als', 'IV', '5 g'],
  ['Ibuprofen (Advil)', 'otc', 'PO', '200–400 mg'],
  ['Ipratropium', 'als', 'IN', '0.5 mg'],
  ['Ketamine', 'als', 'IV IM IN', '1–2 mg/kg IV, 4–6 mg/kg IM'],
  ["Lactated Ringer's", 'als', 'IV', '250–1000 mL'],
  ['Levetiracetam', 'als', 'IV', '1000–3000 mg'],
  ['Lidocaine', 'als', 'IV', '1–1.5 mg/kg'],
  ['Loratadine (Claritin)', 'otc', 'PO', '10 mg'],
  ['Lorazepam', 'als', 'IV IM', '2–4 mg'],
  ['Magnesium Sulfate', 'als', 'IV', '1–2 g'],
  ['Methylprednisolone', 'als', 'IV IM', '125 mg'],
  ['Midazolam', 'als', 'IV IM IN', '2–5 mg'],
  ['Morphine', 'als', 'IV IM', '2–4 mg'],
  ['Naloxone (Narcan)', 'als', 'IV IM IN', '0.4–2 mg'],
  ['Nitroglycerin', 'als', 'SL', '0.4 mg'],
  ['Normal Saline (0.9% NS)', 'als', 'IV', '250–1000 mL'],
  ['Ondansetron (Zofran)', 'als', 'IV IM PO', '4–8 mg'],
  ['Procainamide', 'als', 'IV', '20–50 mg/min'],
  ['Sodium Bicarbonate', 'als', 'IV', '1 mEq/kg'],
  ['Sunscreen SPF 50', 'otc', 'Topical'],
  ['Thiamine', 'als', 'IV IM', '100 mg'],
  ['Triple Antibiotic Ointment', 'otc', 'Topical'],
];

/** Dose ranges end in their unit, or name it before a route: "0.3–0.5 mg IM". */
const UNIT = /[\d.–]+ (\S+)/;

/**
 * The unit is the first word after a number: "325–1000 mg" and "0.3–0.5 mg IM" both give "mg", and
 * "1–2 mg/kg IV, 4–6 mg/kg IM" gives "mg/kg", since only the first match counts. Without a dose
 * range, the unit is undefined too. `map` makes a new array, so sorting it leaves `ENTRIES` alone,
 * and entries of the same name keep their order from there.
 */
export const BUILT_IN_MEDICATIONS: readonly Medication[] = ENTRIES.map(
  ([name, type, routes, doseRange, notes]) => ({
    name,
    type,
    routes: routes.split(' '),
    doseRange,
    doseUnit: doseRange && UNIT.exec(doseRange)?.[1],
    notes,
  }),
).sort((one, other) => one.name.localeCompare(other.name));
