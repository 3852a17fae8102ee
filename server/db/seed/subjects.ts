/*
 * Turns a nested list of income and spending subjects into flat rows once, when the module loads,
 * and brings the database in line with them. `seedSubjects` reads the stored rows, picks those
 * that are missing or differ, and upserts just these, so a run without changes writes nothing.
 * `seedCurrency` adds the yuan separately and never alters it afterwards.
 */
import { inArray, sql } from 'drizzle-orm'
import { firstSpell } from '../../books/masterData/firstSpell'
import { balanceKm, moneyRate, yuanId } from '../masterData'
import type { Db } from '../db'

interface SharedSubject {
  /**
   * Leave room after it for the children: 5400000 with five of them takes 5400001 to 5400005 as
   * well.
   */
  id: number
  name: string
  orderby: number
  /** A fixed one takes no subjects of a company's own and is never stopped. */
  isFixed?: boolean
  /** Their ids follow the parent's. */
  children?: string[]
}

const subjects: Record<'收入' | '支出', SharedSubject[]> = {
  收入: [
    { id: 5100000, name: '经营收入', orderby: 90, children: ['服务收入', '加工收入', '销售收入', '租赁收入', '其他经营收入'] },
    {
      id: 5200000,
      name: '营业外收入',
      orderby: 80,
      children: ['利息收入', '投资收益', '政府补助', '废品处置收入', '赔偿收入', '其他收入'],
    },
    { id: 3200000, name: '资金往来收入', orderby: 20, children: ['股东投入', '借入资金', '收回借款', '收到押金保证金', '账户转入'] },
    { id: 3100000, name: '初始收入', orderby: 10, isFixed: true },
  ],
  支出: [
    { id: 1100000, name: '采购支出', orderby: 95, isFixed: true },
    { id: 1300000, name: '生产成本', orderby: 85, children: ['材料费', '外协加工费', '运输装卸费', '工程施工费', '其他成本'] },
    { id: 5400000, name: '人员支出', orderby: 75, children: ['工资', '奖金提成', '社保公积金', '福利费', '招聘培训费'] },
    { id: 5500000, name: '行政支出', orderby: 70, children: ['房租物业', '水电费', '通讯网络费', '文具耗材', '快递费', '维修费'] },
    { id: 5600000, name: '销售支出', orderby: 65, children: ['广告宣传费', '业务招待费', '销售佣金', '售后服务费'] },
    { id: 5700000, name: '差旅交通', orderby: 60, children: ['差旅费', '市内交通费', '车辆费用'] },
    { id: 5800000, name: '财务税费', orderby: 55, children: ['银行手续费', '利息支出', '增值税及附加', '所得税'] },
    { id: 5900000, name: '其他支出', orderby: 30, children: ['固定资产购置', '罚款赔偿', '捐赠支出', '其他杂项'] },
    { id: 1200000, name: '资金往来支出', orderby: 15, children: ['股东分红', '归还借款', '借出资金', '支付押金保证金', '账户转出'] },
  ],
}

const shared = { companyId: 0, createUserId: 0, lastupdateUserId: 0 }

const rows = Object.entries(subjects).flatMap(([kmLb, parents]) =>
  parents.flatMap(({ id, name, orderby, isFixed, children = [] }) => {
    const common = { ...shared, kmLb: kmLb as keyof typeof subjects }
    // For a parent one value decides both flags: 3100000 is fixed and gets 0 twice, 5400000 gets 1
    // twice.
    const allowed = isFixed ? 0 : 1
    // Children are numbered by position, so 奖金提成, second under 5400000, becomes 5400002. Add new
    // names at the end: one put in between would shift those after it, and records that hold an id
    // would then point to another subject.
    return [
      {
        ...common,
        dmBalanceKmId: id,
        balanceKmName: name,
        orderby,
        isAllowAddChild: allowed,
        nodbIsAllowStop: allowed,
        parentDmBalanceKmId: null,
      },
      ...children.map((child, index) => ({
        ...common,
        dmBalanceKmId: id + index + 1,
        balanceKmName: child,
        orderby: 0,
        isAllowAddChild: 0,
        nodbIsAllowStop: 1,
        parentDmBalanceKmId: id,
      })),
    ]
  }),
)

/** The subjects that every company has, as this version knows them. */
export async function seedSubjects(tx: Db) {
  const known = await tx
    .select()
    .from(balanceKm)
    .where(
      inArray(
        balanceKm.dmBalanceKmId,
        rows.map(({ dmBalanceKmId }) => dmBalanceKmId),
      ),
    )
  const stored = new Map(known.map((row) => [row.dmBalanceKmId, row]))
  // Subjects that are stored but no longer listed aren't looked at and stay as they are.
  const changed = rows.filter((row) => {
    const old = stored.get(row.dmBalanceKmId)
    // Goes through the keys of the seed row, so columns that only the table has don't count.
    // `firstSpell` is worked out later and takes no part.
    return !old || Object.entries(row).some(([key, value]) => old[key as keyof typeof row] !== value)
  })
  // Drizzle throws when `values` gets an empty array.
  if (changed.length === 0) return
  const spelled = await Promise.all(changed.map(async (row) => ({ ...row, firstSpell: await firstSpell(row.balanceKmName) })))
  await tx
    .insert(balanceKm)
    .values(spelled)
    .onConflictDoUpdate({
      target: balanceKm.dmBalanceKmId,
      set: {
        balanceKmName: sql`excluded.balance_km_name`,
        firstSpell: sql`excluded.first_spell`,
        kmLb: sql`excluded.km_lb`,
        orderby: sql`excluded.orderby`,
        parentDmBalanceKmId: sql`excluded.parent_dm_balance_km_id`,
        isAllowAddChild: sql`excluded.is_allow_add_child`,
        nodbIsAllowStop: sql`excluded.nodb_is_allow_stop`,
      },
    })
}

export async function seedCurrency(tx: Db) {
  // A yuan row that exists is left whole, whatever its name or rate.
  await tx
    .insert(moneyRate)
    .values({ ...shared, dmMoneyRateId: yuanId, moneyJldw: '元', lastMoneyRate: 1 })
    .onConflictDoNothing()
}
