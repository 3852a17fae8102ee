import '@/app/olderPhones'
import 'pdfjs-dist/legacy/build/pdf.worker.mjs'
