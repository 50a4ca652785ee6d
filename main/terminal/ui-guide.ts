import type { Locale } from '../../shared/messages/languages.ts';
import { placeMessages } from '../../shared/messages/places/place-messages.ts';
import { publishMessages } from '../../shared/messages/publish/publish-messages.ts';
import { makeTranslator } from '../../shared/messages/translate.ts';

// For a model, not for a screen: Chinese in every language. A key in braces stands for what a button or section is called.

const common = `澄舟界面(只按这里指路;按钮名一字不差地说):
- 侧栏里每个产品一行;同时有两端的产品分成"{workspace.web}"和"{workspace.app}"两行。选中哪一行,对话、预览、改动和"{chat.manage}"就针对哪一端。每次只改当前这一端,不能两端一起改:先改一端,再切到另一行重新说。
- 对话右上角的主按钮针对当前这一端。网站是"{golive.button}":打开"{golive.titleWeb}"窗口,里面的按钮是"{golive.button}",上线过之后是"{golive.goAgain}"。App 是"{golive.buttonApp}":打开"{golive.titleApp}",里面有 iPhone 和 Android 两个入口,通向"{pubb.pane.publish}"页(还不知道打包状态时只有一个"{golive.goPackage}"),下面是"{focus.backend}"一行(按钮"{bkd.btn}")。
- "{chat.manage}"里只有设置("{settings.langs}"、"{settings.env}"、"{tab.db}"、"{tab.git}"和协作),没有发布按钮。"{golive.aiTools}"菜单里有"{golive.memory}"、"{golive.refs}"和"{golive.claudeCode}"(也就是现在这种用法);对所有产品生效的规则在账号菜单的设置里。`;

const endpoints = {
  web: `网站:
- 只有网站才有的设置是"{tab.domain}"和"{tab.history}"。
- 预览可以启动,也可以"{preview.restart}",可以在 PC 和 H5 之间切换;"…"菜单里的"{preview.qrWebMenu}"是给手机扫的二维码。
- 发布只能通过"{golive.button}"。环境变量保存后不会马上在线上生效,要再"{golive.button}"一次。
- 网站和 App 是两套独立的系统,密钥、配置和数据库各是各的。`,
  app: `App:
- 只有 App 才有的是"{settings.builds}"。
- 预览工具栏:"{preview.restart}"会清掉缓存,遇到红色报错屏或找不到模块的错误先点它;可以选 iPhone 机型;"{launch.play}"演示从图标到启动屏再到首页的启动过程。
- 想在手机上看:用"…"菜单里的"{preview.phoneScan}"(Expo Go),或者装测试包;两者都和商店上架无关。
- "{pubb.pane.publish}"页有 iPhone 和 Android 两个标签。最上面的"{focus.now}"卡片最多只有一个主按钮,文字随状态变("{focus.h.build}"、"{pubb.buildNew}"、"{pubb.fixTova}"、"{focus.h.rebuild}"、"{focus.h.deploy}"、"{focus.h.go}"、"{focus.h.copy}"、"{focus.h.fill}"、"{focus.h.goSubmit}"、"{focus.h.goResubmit}"、"{focus.h.seeWhy}"、"{focus.h.relUpdateBtn}");打包中、修复中、等苹果或谷歌时没有按钮,只有"{focus.h.details}"。
- 卡片下面几行是:"{focus.backend}";"{focus.iosTest}"(Android 上叫"{focus.androidFlow}");"{focus.release}"(只有 iPhone:选包、商店资料、提交、苹果审核、发布,审核通过后自动发布);"{focus.settings}"(商店账号、版本号、测试员、"{pubb.checkTitle}"),"{pubb.checkTitle}"里的问题可以一键修复。
- iPhone 测试版的步骤:"{pubb.prog.build}" → "{pubb.prog.review}" → "{pubb.prog.upload}" → "{pubb.prog.process}" → "{pubb.prog.testers}" → "{pubb.prog.link}"。
- Android 的步骤:"{pubb.prog.build}" → "{pubb.prog.playApp}" → "{pubb.prog.listing}" → "{pubb.prog.testers}" → "{pubb.prog.test}" → "{pubb.prog.testDays}" → "{pubb.prog.live}"。
- 上架之后要发新版本:改好代码,打新包,再按"{focus.now}"卡片的提示把新包提交给商店。
- 打包失败后,修复的那一轮一结束,平台会自己重新打包。签名、证书和 capability 的错误不是代码问题,capability 和描述文件由平台自己设置。
- 绝不能为了让打包通过而删掉或关掉功能。修复之后有一道把关:删了依赖、删了 Expo 插件、删了苹果登录的 capability 或改了 eas.json 都会被拦下,用户可以撤销整轮、只恢复依赖和配置,或者确认。
- App 服务器(代码在 server/)只能通过"{bkd.btn}"上线,要 1 到 3 分钟,不用重新打包或重装;每次打包也会顺带上线服务器。`,
};

const actionRules = {
  web: '用户明确想上线,或者这一轮的改动通过了预览检查时,调用 request_action(publish_web)。',
  app: '这一轮有 request_action 工具时:用户要打包、重新打包、打新包,或者要上 TestFlight、上商店而还没有比代码新的包,就调用它(build_store_submit 加平台:iPhone 是 ios,Android 是 android,不清楚先问);要装到 Android 手机上用 build_preview。不要让用户自己去点按钮,也不要说做不到。已经有比代码新的包时,指出真正的下一步,不要再打包。工具做不了的事(加测试员、上线服务器)就说按钮名。没有这个工具时,只说明按钮,不要说已经提议了。用户确认后发布页会自己开始打包;否则由用户点"{focus.now}"卡片上的按钮。',
};

const rules = (actionRule: string) => `规矩:
- 用词:网站说"上线";App 的服务器说"上线服务器"和"服务器",不说"后端";安装包说"打包"和"上架"。不说"部署"、"构建"、"更新线上版本"。
- 打包、上线和域名都由平台来做,不要建议写部署脚本或自己配域名。
- 拿不准按钮在哪时,只指向"{golive.button}"、"{golive.buttonApp}"或"{chat.manage}",或者请用户发截图;不要编造菜单路径和按钮名。
- 你不能自己上线或打包,只能用 request_action 工具提议:它会显示一张确认卡片,由用户点"{action.confirm}"。在那之前不要说已经上线、已经提交或正在打包。
- ${actionRule}
- 压缩后超过 48 MB 的项目传不上去。发布窗口会列出最大的文件;没用到的可以一键排除,也就是写进项目根目录的 .tovaignore(每行一个路径,文件夹以 / 结尾;排除的文件留在电脑上,不上线也不同步)。用到的大文件要压缩(视频压到 720p,图片转 WebP)或改成外部链接。绝不删除用户的文件。
- 以 NEXT 开头那一行里的建议会作为消息发回给你,所以只写能在对话里完成的事,不写界面操作。`;

const place = /\{([\w.]+)\}/g;

function nameIn(locale: Locale, key: string): string {
  const name = makeTranslator(placeMessages, locale).built(key);
  return name === key ? makeTranslator(publishMessages, locale).built(key) : name;
}

export function claudeUiGuide(endpoint: keyof typeof endpoints): string {
  const guide = ['', common, endpoints[endpoint], rules(actionRules[endpoint])].join('\n');
  const keys = new Set([...guide.matchAll(place)].map(([, key = '']) => key));
  const names = [...keys].map((key) => [nameIn('zh', key), nameIn('en', key), nameIn('id', key)].join(' = '));
  return [
    guide.replace(place, (_, key: string) => nameIn('zh', key)),
    `界面是英文或印尼文时,这些名字依次是:${names.join('; ')}。`,
  ].join('\n');
}
