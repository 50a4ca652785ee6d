/** Runs in the page: whether it shows little more than an error or a loading sign. */
export function pageLook(): 'error' | 'loading' | '' {
  const failure =
    /加载失败|加载出错|出错了|出现错误|发生错误|网络错误|网络异常|服务器?(?:繁忙|错误|异常|出问题|出了问题)|连接(?:失败|异常|出问题|出了问题)|请稍后再?试|Gagal|Terjadi kesalahan|bermasalah|Coba lagi nanti|failed to load|failed to fetch|couldn.t load|could not load|something went wrong|server error|network error|try again later/i;
  const waiting = /^(?:(?:加载中|正在加载|Loading|Memuat)[.…\s]*)?$/i;
  const text = (document.body?.innerText ?? '').replace(/\s+/g, ' ').trim();
  if (text.length > 600) return '';
  if (failure.test(text)) return 'error';
  return waiting.test(text) ? 'loading' : '';
}
