/** What moves between the company's own accounts is booked on these: neither earned nor spent. */
export const transferSubjects = { out: 1200005, in: 3200005 }

export const isTransfer = ({ dmBalanceKmId }: { dmBalanceKmId?: number | null }) =>
  dmBalanceKmId === transferSubjects.out || dmBalanceKmId === transferSubjects.in
