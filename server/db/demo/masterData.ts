/*
 * Plants the master data of the demonstration company: departments, employees, a dollar rate,
 * accounts, partners, projects and goods, written out as plain lists. A row's place in its list
 * decides its id, because numbered gives it index + 1 along with the initials of its name and the
 * fields from made. Later lists and other demo files refer to these rows by number, so a new row
 * belongs at the end of its list; one put in the middle shifts the ids after it. plantMasterData
 * writes departments before the employees who name them, and the dollar rate before the account
 * that uses it.
 */
import dayjs from 'dayjs'
import { eq } from 'drizzle-orm'
import { firstSpell } from '../../books/masterData/firstSpell'
import { demoUserId } from '../../books/people/users'
import { account, dept, dmCommon, employee, moneyRate, partner, project, yuanId } from '../masterData'
import type { Db } from '../db'

/** The records are numbered from 1 in the order in which they stand here: entries and documents name them by these ids. */

const depts = [
  ['总经办', '管理部门'],
  ['财务部', '管理部门'],
  ['销售部', '销售部门'],
  ['采购部', '采购部门'],
  ['仓储部', '仓储部门'],
]

/** By department. */
const employees = [
  ['林舒朗'],
  ['沈知夏', '许清和'],
  ['周景行', '苏念一', '叶远航', '宋晚晴'],
  ['顾长青', '陆小满'],
  ['何大川', '秦立冬', '白露'],
]

/**
 * Both the rate row and the dollar account take this id, so they agree without a lookup.
 */
const dollarId = 2

/**
 * dmDeptId is a place in depts: 2 is 财务部, 3 is 销售部. An account without dmMoneyRateId is kept in
 * yuan.
 */
const accounts = [
  { accountType: 'BANK', accountName: '基本户', accountBank: '云麓银行城南支行', accountCode: '6200100200300018' },
  { accountType: 'BANK', accountName: '一般户', accountBank: '青溪银行新街支行', accountCode: '6200400500600029', dmDeptId: 2 },
  { accountType: 'ZHIFUBAO', accountName: '门店收款', accountCode: 'mendian-01', dmDeptId: 3 },
  { accountType: 'WEIXIN', accountName: '客服收款', accountCode: 'kefu-02', dmDeptId: 3 },
  {
    accountType: 'MEIYUAN',
    accountName: '外贸结算',
    accountBank: '云麓银行城南支行',
    accountCode: '6200700800900036',
    dmMoneyRateId: dollarId,
    dmDeptId: 3,
  },
]

/**
 * Name, person to talk to, address. The 16 customers become partners 1 to 16.
 */
const customers = [
  ['拾光咖啡馆', '温以宁', '梧桐路12号'],
  ['青禾幼儿园', '方小禾', '青禾里3号'],
  ['半亩书房', '江半夏', '书院街28号'],
  ['小山民宿', '石小山', '云溪村17号'],
  ['云朵烘焙坊', '唐糖', '海棠路56号'],
  ['南风花艺', '花晓南', '南门巷9号'],
  ['松果儿童摄影', '宋果果', '松林路101号'],
  ['晴川健身房', '高一川', '晴川大道66号'],
  ['星河便利店', '丁星河', '银杏路4号'],
  ['春山茶舍', '叶春山', '茶园路33号'],
  ['知了教育中心', '林知了', '学府路210号'],
  ['海盐餐厅', '余海燕', '滨江道18号'],
  ['木棉酒店', '梁木棉', '木棉大道88号'],
  ['一苇设计工作室', '韦一苇', '创意园B座502'],
  ['橙子宠物医院', '程子昂', '向阳路75号'],
  ['归途旅行社', '桂小途', '车站路2号'],
]

/**
 * These follow the customers, so the 13 suppliers become partners 17 to 29. Adding a customer
 * would move them all.
 */
const suppliers = [
  ['云杉文具厂', '云帆', '工业园一路6号'],
  ['明月纸业', '古明月', '工业园三路15号'],
  ['锦鲤包装', '金理', '临港路42号'],
  ['长风物流', '常风', '物流园A区8号'],
  ['飞鸟快运', '牛飞', '物流园C区21号'],
  ['青瓷日用品厂', '秦青慈', '瓷都路77号'],
  ['百川印务', '白川', '印刷街19号'],
  ['蓝鲸办公家具', '蓝晶', '家具城2层16号'],
  ['晨露食品', '陈露', '食品街31号'],
  ['重山五金', '钟山', '五金市场D12'],
  ['棉麻故事布艺', '麻小棉', '轻纺城3区105'],
  ['小满物业', '满仓', '梧桐路1号'],
  ['向日葵保洁', '葵阿姨', '向阳路11号'],
]

/**
 * Stands last among the partners, as number 30, and is the one that is marked as no longer
 * available.
 */
const former = ['旧时光杂货铺', '时光', '老街5号']

/**
 * Name, short name, remark. The last project is planted as unavailable, so a new one at the end
 * would take over that mark.
 */
const projects = [
  ['春季订货会', '春订', '面向老客户，全年筹备'],
  ['城南门店装修', '城南店', '含水电改造和货架'],
  ['线上商城', '商城', '小程序开发与运营'],
  ['校园文具直供', '校园', '与学校按学期结算'],
  ['年货礼盒', '礼盒', '每年十一月开始备货'],
  ['仓库货架改造', '货架', ''],
  ['会员日活动', '会员日', '每月18日'],
  ['社区团购试点', '团购', '试点已结束'],
]

/** Bought and sold again and again. */
const goods = ['签字笔', '笔记本', '复印纸', '文件夹', '礼品盒', '手提袋', '玻璃杯', '收纳箱']

/** On the day before the first entry. */
export function made() {
  // In mid-May this goes to the 1st of May a year earlier, then to the 30th of April, and 555
  // minutes after midnight make it 09:15.
  const time = dayjs().subtract(12, 'month').date(1).subtract(1, 'day').startOf('day').add(555, 'minute').toDate()
  return { companyId: 1, createUserId: demoUserId, createTime: time, lastupdateUserId: demoUserId, lastupdateTime: time }
}

/** Gives each row its id, its maker and its initials. */
export const numbered = <Row extends object>(rows: Row[], idKey: string, nameOf: (row: Row) => string, isPerson = false) =>
  Promise.all(
    rows.map(async (row, index) => ({ ...made(), ...row, [idKey]: index + 1, firstSpell: await firstSpell(nameOf(row), { isPerson }) })),
  )

export async function plantMasterData(tx: Db) {
  // The order counts down: the first of five departments gets 5, the last gets 1.
  const deptRows = depts.map(([deptName, deptType], index) => ({ deptName, deptType, orderby: depts.length - index }))
  await tx.insert(dept).values(await numbered(deptRows, 'dmDeptId', ({ deptName }) => deptName))

  // The inner list decides the department, while the ids run on across departments: 销售部 has
  // employees 4 to 7, 采购部 8 and 9.
  const employeeRows = employees.flatMap((names, index) => names.map((employeeName) => ({ employeeName, dmDeptId: index + 1 })))
  await tx.insert(employee).values(await numbered(employeeRows, 'employeeId', ({ employeeName }) => employeeName, true))
  // Employee 1 is the demonstration user, which employeeIdOf in members.ts counts on too.
  await tx.update(employee).set({ userId: demoUserId }).where(eq(employee.employeeId, 1))

  await tx.insert(moneyRate).values({ ...made(), dmMoneyRateId: dollarId, moneyJldw: '美元', lastMoneyRate: 7.15, bzu: '每月初更新' })
  // The default currency stands before the spread, so an account's own currency wins. With five
  // accounts the order runs from 60 down to 20 in steps of 10.
  const accountRows = accounts.map((fields, index) => ({ dmMoneyRateId: yuanId, ...fields, orderby: 10 * (accounts.length + 1 - index) }))
  await tx.insert(account).values(await numbered(accountRows, 'accountId', ({ accountName }) => accountName))

  // Customers must come first here, since the index decides who is marked 客户.
  const partnerRows = [...customers, ...suppliers, former].map(([partnerName, partnerLxr, partnerAddress], index) => ({
    partnerName,
    partnerLxr,
    partnerAddress,
    // No subscriber's number begins with 0.
    partnerTel: `0571-0${5550101 + index * 7}`,
    partnerBzu: index < customers.length ? '客户' : '供应商',
    isAvalible: partnerName === former[0] ? 0 : 1,
  }))
  await tx.insert(partner).values(await numbered(partnerRows, 'dmPartnerId', ({ partnerName }) => partnerName))

  const projectRows = projects.map(([projectName, nameKeys, projectBzu], index) => ({
    projectName,
    nameKeys,
    projectBzu,
    isAvalible: index === projects.length - 1 ? 0 : 1,
  }))
  await tx.insert(project).values(await numbered(projectRows, 'dmProjectId', ({ projectName }) => projectName))

  // Goods share their table with other short lists, such as the project types, and dmType tells
  // them apart.
  const goodsRows = goods.map((dmName, index) => ({ dmType: 'BALANCEHW', dmName, dmOrderby: goods.length - index }))
  await tx.insert(dmCommon).values(await numbered(goodsRows, 'dmId', ({ dmName }) => dmName))
}
