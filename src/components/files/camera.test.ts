/*
 * Runs takePhoto against phone shells that grant, refuse, fail or are missing, and checks the file
 * together with both kinds of message. A case names just what differs: without `photo` no file may
 * come back, and without `told` or `refused` that message may not appear. The shell is put on the
 * window for each case and taken away afterwards.
 */
import { showFailToast, showToast } from 'vant'
import { afterEach, expect, test, vi } from 'vitest'
import type { PhoneShell } from '@/app/shell'
import { confirmed } from '@/store/kit/action'
import { takePhoto } from './camera'

vi.mock('vant', () => ({ showFailToast: vi.fn(), showToast: vi.fn() }))
vi.mock('@/store/kit/action', () => ({ confirmed: vi.fn() }))

afterEach(() => {
  window.phoneShell = undefined
  vi.clearAllMocks()
})

const yes = async () => true
const no = async () => false
const fails = async () => {
  throw new Error('镜头被占用')
}
const takes = async () => btoa('jpg')

// Where permission was given before, a request would be refused, so the photo proves that nobody
// was asked. Permissions that fail end without a photo and without a message.
test.each<[string, { shell?: Partial<PhoneShell>; agrees?: boolean; photo?: true; told?: string; refused?: true }]>([
  ['no camera', { told: '当前环境不支持' }],
  ['allowed before', { shell: { hasPermission: yes, requestPermission: no, takePhoto: takes }, photo: true }],
  ['allowed now', { shell: { hasPermission: no, requestPermission: yes, takePhoto: takes }, agrees: true, photo: true }],
  ['not allowed', { shell: { hasPermission: no, requestPermission: no, takePhoto: takes }, agrees: true, refused: true }],
  ['the question declined', { shell: { hasPermission: no, requestPermission: yes, takePhoto: takes }, agrees: false, refused: true }],
  ['a failure of the permissions', { shell: { hasPermission: fails, requestPermission: yes, takePhoto: takes } }],
  ['a failure of the camera', { shell: { takePhoto: fails }, told: '拍照失败：镜头被占用' }],
])('a photo with %s', async (_, { shell, agrees, photo, told, refused }) => {
  window.phoneShell = shell as PhoneShell | undefined
  vi.mocked(confirmed).mockResolvedValue(agrees ?? false)
  const file = await takePhoto()
  // The name begins with the length of the data URL: 23 characters of prefix and 4 of base64 for
  // "jpg" give 27.
  expect(file && [await file.text(), file.type, /^\d+_\d+\.jpg$/.test(file.name)]).toEqual(photo && ['jpg', 'image/jpeg', true])
  expect(vi.mocked(showToast).mock.calls).toEqual(told ? [[told]] : [])
  expect(vi.mocked(showFailToast).mock.calls).toEqual(refused ? [['拒绝授予权限']] : [])
})
