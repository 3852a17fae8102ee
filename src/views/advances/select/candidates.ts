import { reactive } from 'vue'
import type { YsyfyjQuery, YsyfyjRecord } from '@/api/advances'
import type { Page, PagedResult } from '@/api/kit'
import type { Answer } from '@/api/request'
import type { ListLook } from '@/components/lists/listConfig'
import { bookedLines } from '@/components/records/lastChange'
import { pagedList } from '@/store/kit/pagedList'
import { useCompanyStore } from '@/store/masterData/company'
import { dateFormat, numberFormat } from '@/utils/formatUtil'
import { deductionsText, deductionsTotal } from '@/views/debts/deductions'

type Asked = Pick<YsyfyjQuery, 'beginRq' | 'endRq' | 'balanceIncPay' | 'ysyfyjTypeId' | 'ysyfyjZy' | 'dmPartnerId' | 'employeeId'>

/** The server keeps no advances yet: `queryYsyfyjFromExternal` will list them. */
const queryAdvances = async (_asked: YsyfyjQuery): Promise<Answer<PagedResult<YsyfyjRecord>>> => ({
  code: 200,
  msg: '',
  data: { data: [], hasMore: false, nextIndex: 0 },
})

type Advance = ReturnType<typeof withNames>[number]

function withNames(advances: YsyfyjRecord[]) {
  const { getUserNameShow, dmYsyfyjTypeNames } = useCompanyStore()
  return advances.map((advance) => ({
    ...advance,
    typeName: dmYsyfyjTypeNames.get(advance.ysyfyjTypeId)?.dmName ?? '',
    createUserName: getUserNameShow(advance.createUserid),
    updateUserName: getUserNameShow(advance.lastupdateUserid),
  }))
}

/** The advances that can be linked to a record. */
export const advanceCandidates = () =>
  reactive(
    pagedList(async (page: Page, { beginRq, endRq, balanceIncPay, ysyfyjTypeId, ysyfyjZy, dmPartnerId, employeeId }: Asked) => {
      const company = useCompanyStore()
      const asked = { beginRq, endRq, balanceIncPay, ysyfyjTypeId, ysyfyjZy, dmPartnerId, employeeId }
      const [answer] = await Promise.all([
        queryAdvances({ companyId: company.currentCompanyId, ...asked, ...page }),
        company.need('dmUsers', 'dmYsyfyjTypeNames'),
      ])
      return answer
    }, withNames),
  )

const word = ({ balanceIncPay }: YsyfyjRecord) => (balanceIncPay === 1 ? '预收' : '预付')
const sums = [
  {
    label: '挂账金额',
    value: ({ ysyfyjJe, notdbMoneyJldw }: YsyfyjRecord) => numberFormat(ysyfyjJe) + notdbMoneyJldw,
    valueClass: 'amount',
  },
  {
    label: '挂账余额',
    value: ({ ysyfyjYe, notdbMoneyJldw }: YsyfyjRecord) => numberFormat(ysyfyjYe) + notdbMoneyJldw,
    valueClass: 'amount',
  },
]

export const advanceCandidateLook: ListLook<Advance, Advance> = {
  titleField: 'ywjyRq',
  fieldsConfig: [
    {
      label: ({ employeeName }) => (employeeName ? '经办人' : '对方单位'),
      value: ({ employeeName, partnerName }) => employeeName || partnerName,
      show: ({ employeeName, partnerName }) => employeeName || partnerName,
    },
    ...sums,
  ],
  listColon: '：',
  detailTitle: (advance) => `${word(advance)}详情(${advance.ysyfyjCode})`,
  detailFieldsConfig: [
    { label: '业务日期', value: ({ ywjyRq }) => dateFormat(ywjyRq) },
    { label: '对方单位', value: 'partnerName', notSure: true },
    { label: '经办人', value: 'employeeName', notSure: true },
    { label: '摘要', value: 'ysyfyjZy', notSure: true },
    { label: (advance) => `${word(advance)}类别`, value: 'typeName', notSure: true },
    ...sums,
    { label: '抹零扣费', value: (advance) => deductionsText(advance, advance.notdbMoneyJldw), show: deductionsTotal },
    { label: '归属项目', value: 'projectName', notSure: true },
    { label: '归属部门', value: 'deptName', notSure: true },
    { label: '附加票据', value: 'ysyfyjPics', type: 'file' },
    ...bookedLines,
  ],
}
