import { ref, shallowReactive } from 'vue'
import { getBase64Img } from '@/api/files'
import { useUserStore } from '@/store/session/user'
import { replaceMembers } from './commonUtil'

/** A stored file as a record's picture field names it. */
export interface StoredPic {
  code?: string
  name: string
  remark?: string
}

export type PicEntry = ReturnType<typeof picEntry>

export interface RecordWithPics {
  invoicePics?: string | null
  _invoicePics?: PicEntry[]
}

function picEntry(pic: StoredPic, companyId: number) {
  const url = getBase64Img(companyId, pic.name)
  return { ...pic, url, _url: url, _remark: pic.remark || '', _code: pic.code, _name: pic.name }
}

/** The files that a record's picture field names, ready to be shown. Journal records may hold the bare list. */
export function readPics(picsJson: string | null | undefined, companyId: number): PicEntry[] {
  let stored: StoredPic[] | { pics?: StoredPic[] } | null
  try {
    stored = JSON.parse(picsJson || '[]')
  } catch {
    return []
  }
  const pics = Array.isArray(stored) ? stored : stored?.pics
  return (pics ?? []).map((pic) => picEntry(pic, companyId))
}

/** The record that a detail popup shows, and the preview of its pictures. */
export function usePicsPreview<T extends RecordWithPics>() {
  const companyId = useUserStore().currentCompanyId
  const itemModel = shallowReactive({}) as Partial<T>
  const imgPreviewShow = ref(false)
  const imgPreviewUrls = ref<PicEntry[]>([])
  const imgPreviewIndex = ref(0)
  const imgRemark = ref('')

  function changeImags(record: T, reuse = false) {
    if (reuse && record._invoicePics?.length) return record._invoicePics
    return (record._invoicePics = readPics(record.invoicePics, companyId))
  }

  function updateItem(record: T) {
    imgPreviewUrls.value = changeImags(record)
    replaceMembers(itemModel, record)
  }

  function handleImgPreviewChange(index: number) {
    imgPreviewIndex.value = index
    imgRemark.value = itemModel._invoicePics?.[index]?.remark || ''
  }

  function handleThumbnailClick() {
    handleImgPreviewChange(0)
    imgPreviewShow.value = true
  }

  return {
    imgPreviewShow,
    imgPreviewUrls,
    imgPreviewIndex,
    imgRemark,
    itemModel,
    updateItem,
    changeImags,
    handleImgPreviewChange,
    handleThumbnailClick,
  }
}
