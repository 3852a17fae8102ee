/*
 * Runs `offersFor` over combinations of audit state, lock, booking and viewer, and compares the
 * labels of both sides as one string, so their order is checked too.
 */
import { expect, test } from 'vitest'
import type { SalaryMainRow } from '@/store/salary/salary'
import { offersFor, type Viewer } from './operations'

const worker: Viewer = { userId: 7, isAdmin: false, works: true, locks: false }
/**
 * Differs from the worker in that pay itself is out of reach; the guest below loses locking as
 * well.
 */
const locker = { ...worker, works: false, locks: true }
const guest = { ...locker, locks: false }
const [off, on] = [{ need_check: 0 }, { need_check: 1 }] as const

/**
 * By default never submitted, unlocked, and none of two people booked. A `balanceSl` of 2 makes it
 * fully booked, which moves 发工资条 to the left.
 */
const sheet = (fields: Partial<SalaryMainRow> = {}) =>
  ({ checkStatus: null, sdgzbUserid: 0, gztSl: 2, balanceSl: 0, ...fields }) as SalaryMainRow
/**
 * The viewers have id 7, so this lock is their own and the next one somebody else's.
 */
const mine = { sdgzbUserid: 7 }
const others = { sdgzbUserid: 8 }

test.each([
  ['audit off', sheet(), off, worker, '记账 锁定 | 做工资 发工资条'],
  ['audit off, booked', sheet({ balanceSl: 2 }), off, worker, '记账 发工资条 锁定 | 做工资'],
  ['audit off, locked', sheet(mine), off, worker, '记账 解锁 | 查看 发工资条'],
  ['audit off, locked by another', sheet(others), off, worker, '记账 | 查看 发工资条'],
  ['audit off, locked by another, administrator', sheet(others), off, { ...worker, isAdmin: true }, '记账 解锁 | 查看 发工资条'],
  ['never submitted', sheet(), on, worker, '锁定 | 做工资 提交审核'],
  ['never submitted, locked', sheet(mine), on, worker, '解锁 | 提交审核'],
  ['waiting', sheet({ checkStatus: 0 }), on, worker, '锁定 | 还想修改 查看'],
  ['passed', sheet({ checkStatus: 1 }), on, worker, '记账 锁定 | 还想修改 查看 发工资条'],
  ['rejected, locked', sheet({ checkStatus: 2, ...mine }), on, worker, '解锁 | 查看'],
  ['changed since', sheet({ checkStatus: 3 }), on, worker, '锁定 | 做工资 提交审核'],
  ['no configuration yet', sheet(), {}, worker, '锁定 | '],
  ['who only locks', sheet(), on, locker, '锁定 | 查看'],
  ['who only locks, locked', sheet(mine), on, locker, '解锁 | 查看'],
  ['who may neither', sheet(mine), off, guest, ' | 查看'],
])('%s: %s', (_, row, config, viewer, offered) => {
  // A side without offers becomes an empty string, hence the expected texts that begin or end with
  // a space.
  const { left, right } = offersFor(row, config, viewer)
  const labels = (offers: { label: string }[]) => offers.map(({ label }) => label).join(' ')
  expect(`${labels(left)} | ${labels(right)}`).toBe(offered)
})
