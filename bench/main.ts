/*
 * Runs the suites named on the command line, or the whole table when no name is given. They run
 * one after another, since each is awaited, and an error in one ends the run before the rest. With
 * `wholesaler` as the first argument it plants a large set of books instead and leaves without
 * measuring.
 */
import { measureAdvances } from './advances'
import { measureAssets } from './assets'
import { measureCatalogue } from './catalogue'
import { measureClaims } from './claims'
import { measureDebts } from './debts'
import { measureFrame } from './frame'
import { measureFirstVisit } from './firstVisit'
import { measureGoods } from './goods'
import { measureInvoices } from './invoices'
import { measureJournal } from './journal'
import { measureOrders } from './orders'
import { measureProjects } from './projects'
import { measurePartners } from './partners'
import { measureReports } from './reports'
import { measureSalary } from './salary'
import { makeWholesaler } from './wholesaler'

/**
 * The keys are the words to type, and their order decides the order of running.
 */
const suites: Record<string, () => Promise<void>> = {
  frame: measureFrame,
  firstVisit: measureFirstVisit,
  journal: measureJournal,
  debts: measureDebts,
  advances: measureAdvances,
  claims: measureClaims,
  invoices: measureInvoices,
  assets: measureAssets,
  orders: measureOrders,
  goods: measureGoods,
  projects: measureProjects,
  partners: measurePartners,
  catalogue: measureCatalogue,
  reports: measureReports,
  salary: measureSalary,
}

const asked = process.argv.slice(2)
if (asked[0] === 'wholesaler') {
  await makeWholesaler()
  process.exit()
}
for (const [name, measure] of Object.entries(suites)) {
  if (asked.length === 0 || asked.includes(name)) await measure()
}
process.exit(0)
