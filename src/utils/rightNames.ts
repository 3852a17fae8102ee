/** What the codes of the rights say; their own words stand in `rights.ts`. Those of goods menus come from `goodsRights.ts`. */
export const right = {
  overview: '1012',
  accountTypes: '1014',

  reports: '1021',
  readReports: '1022',
  configureReports: '1023',

  journal: '3011',
  queryJournal: '3012',
  book: '301111',
  changeEntries: '301112',
  removeEntries: '301113',
  reconcile: '3013',

  receivables: '4011',
  settleReceivables: '4013',
  payables: '4021',
  settlePayables: '4023',

  readAdvances: '6011',
  writeOffAdvances: '6013',

  payClaims: '8561',
  claimStatistics: '8562',
  handOverClaims: '8564',

  approve: '502100',
  payApplications: '502103',
  returnApplications: '502105',

  assets: '5021',

  customers: '7011',

  projects: '8011',
  projectIncome: '801301',
  projectSpending: '801302',
  projectDebts: '801303',
  projectAdvances: '801304',
  projectGoods: '801305',
  projectReports: '801306',

  assignDepts: '8032',
  deptIncome: '803301',
  deptSpending: '803302',
  deptDebts: '803303',
  deptAdvances: '803304',
  deptGoods: '803305',
  deptReports: '803306',
  deptDetails: '803307',

  invoices: '8511',
  linkInvoices: '8512',

  salary: '8551',
  lockSalary: '8554',

  workLogs: '8531',
  allWorkLogs: '8532',

  members: '9011',
  settings: '9021',
  partners: '9023',
  projectRecords: '9025',
  depts: '9027',
  employees: '9029',
  allData: '9901',
} as const

// Any one of a set opens what it is named for.

export const toReadJournal = [
  right.journal,
  right.queryJournal,
  right.book,
  right.changeEntries,
  right.removeEntries,
  right.reconcile,
  right.reports,
  right.readReports,
] as const

/** Entries of the journal among which one is chosen for a record of another area. */
export const toPickEntries = [
  ...toReadJournal,
  right.receivables,
  right.settleReceivables,
  right.payables,
  right.settlePayables,
  right.readAdvances,
  right.writeOffAdvances,
  right.salary,
  right.payClaims,
  right.payApplications,
] as const

/** An entry on a page of its own: what it pays may be looked at by people who don't read the journal. */
export const toOpenEntries = [...toPickEntries, right.projectIncome, right.projectSpending, right.deptIncome, right.deptSpending] as const

export const toBook = [right.journal, right.book] as const
export const toChangeEntries = [right.journal, right.changeEntries] as const

export const toReadReports = [right.reports, right.readReports] as const

/** Receivables (1) and payables (-1). */
export const toSettle = {
  1: [right.receivables, right.settleReceivables],
  [-1]: [right.payables, right.settlePayables],
} as const

export const toChangeAdvances = [right.readAdvances, right.writeOffAdvances] as const

/** Advances, to look at them or to choose one for a record of another area. */
export const toPickAdvances = [...toChangeAdvances, ...toSettle[1], ...toSettle[-1], right.payClaims] as const

export const toReadPay = [right.salary, right.lockSalary, right.settings] as const

/** Entries of pay, and transfers between accounts, as the journal has them. */
export const toReadPayEntries = [...toReadJournal, ...toReadPay] as const

// What is shown of a project or department.

export const ofProjects = [
  right.projectIncome,
  right.projectSpending,
  right.projectDebts,
  right.projectAdvances,
  right.projectGoods,
  right.projectReports,
] as const

export const ofDepts = [
  right.deptIncome,
  right.deptSpending,
  right.deptDebts,
  right.deptAdvances,
  right.deptGoods,
  right.deptReports,
  right.deptDetails,
] as const

/** The lists of projects and departments tell what each has earned, spent and owes. */
export const toSeeProjects = [right.projects, ...ofProjects, right.projectRecords] as const
export const toSeeDepts = [right.assignDepts, ...ofDepts, right.depts] as const
