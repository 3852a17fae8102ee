import { and, eq, sql } from 'drizzle-orm'
import type { PgColumn, PgTable } from 'drizzle-orm/pg-core'
import type { ApprovedType } from '@/api/approvals'
import { numberFormat } from '@/utils/formatUtil'
import { right } from '@/utils/rightNames'
import type { RightCode } from '@/utils/rights'
import { apply } from '../../db/applications'
import { baoxiao } from '../../db/claims'
import { companyMember } from '../../db/companies'
import { dmCommon, employee, moneyRate } from '../../db/masterData'
import { rows, type Db } from '../../db/db'
import { user } from '../../db/session'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import type { CodeKind } from '../../http/secrets'

interface KindOfRecord {
  table: typeof baoxiao | typeof apply
  id: PgColumn
  label: string
  code: CodeKind
  /** Who may read these records besides those who take part in the approval; none named: every member. */
  readers: readonly RightCode[]
  /** After an agreement: on to the next approver, or back to the submitter, who hands it on. */
  passesOn: boolean
  /** Whether somebody else can be asked in place of an approver who has decided. */
  replacesDecided: boolean
  /** What approvers read in their lists. */
  title: (tx: Db, ywId: number, isFromTpl: boolean) => Promise<string>
}

/** What can be approved. All else is the same for them. */
export const kinds: Record<ApprovedType, KindOfRecord> = {
  BAOXIAO: {
    table: baoxiao,
    id: baoxiao.baoxiaoId,
    label: '报销单',
    code: 'baoxiao',
    readers: [right.payClaims, right.claimStatistics, right.writeOffAdvances],
    passesOn: false,
    replacesDecided: false,
    async title(tx, baoxiaoId, isFromTpl) {
      const [{ type, name, je }] = await tx
        .select({
          type: dmCommon.dmName,
          name: sql<string>`coalesce(${employee.employeeName}, ${baoxiao.employeeName})`,
          je: baoxiao.baoxiaoJe,
        })
        .from(baoxiao)
        .innerJoin(dmCommon, eq(dmCommon.dmId, baoxiao.baoxiaoTypeDmId))
        .leftJoin(employee, eq(employee.employeeId, baoxiao.employeeId))
        .where(eq(baoxiao.baoxiaoId, baoxiaoId))
      return isFromTpl ? type : `${name}的${type}报销了${numberFormat(je)}元`
    },
  },
  APPLY_M: {
    table: apply,
    id: apply.applyId,
    label: '用款申请单',
    code: 'apply',
    readers: [],
    passesOn: true,
    replacesDecided: true,
    async title(tx, applyId) {
      const [{ title }] = await rows<{ title: string }>(
        tx,
        sql`select concat(concat_ws('  /  ', ${user.userName}, nullif(${companyMember.userAlias}, '')), '的用款申请单',
              trim_scale(${apply.applyJe}), ${moneyRate.moneyJldw}) as title
            from ${apply}
            join ${moneyRate} on ${eq(moneyRate.dmMoneyRateId, apply.dmMoneyRateId)}
            join ${user} on ${eq(user.userId, apply.createUserId)}
            left join ${companyMember} on ${and(eq(companyMember.userId, user.userId), eq(companyMember.companyId, apply.companyId))}
            where ${eq(apply.applyId, applyId)}`,
      )
      return title
    },
  },
}

interface Found {
  filer: number
  handedTime: Date | null
  /** Who has paid it, or a part of it. */
  payer: number | null
  lastupdateUserId: number
  lastupdateTime: Date
}

/** A record that can be approved. */
export interface Submitted {
  ywType: ApprovedType
  ywId: number
}

/** Who filed the record, how it stands with the cashier, and who has changed it last. */
export async function findRecord({ tx, company }: Member, { ywType, ywId }: Submitted) {
  const { table, id, label } = kinds[ywType]
  const [record] = (await tx
    .select({
      filer: table.createUserId,
      handedTime: table.handedTime,
      payer: sql<number | null>`case when ${table.isPaid} or ${table.cnShifuJe} <> 0 then ${table.cnShifuUserid} end`,
      lastupdateUserId: table.lastupdateUserId,
      lastupdateTime: table.lastupdateTime,
    })
    .from(table as PgTable)
    .where(and(eq(id, ywId), eq(table.companyId, company.companyId)))) as Found[]
  return record ?? refuse(`该${label}不存在，请刷新后再试`)
}
