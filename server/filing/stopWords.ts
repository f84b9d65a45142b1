const LISTS = [
  `a about above across after again against ago all almost along already also although always am an
  and another any anybody anyone anything are around as ask at away back be because become been before
  behind being below best better between big book both bring but buy by call came can cannot check
  children come could day days did different do does doing don done down during each early eight
  either else end enough even evening ever every everybody everyone everything far few find first
  five for forget found four from front full get give go goes going good got had half happen hard has
  have having he hear help her here hers high him his home hour hours how idea if in inside into is it
  its itself just keep kind know last late later least leave left less let like little live long look
  lot made make many may maybe me mean meet might mine minute minutes mon month months more morning
  most much must my myself name near need never new next night nine no nobody none nor not note
  nothing now number of off often old on once one only onto open or order other our out outside over
  own page part people perhaps pick place plan please point put question quite rather read really
  remember return right round said same saw say see seen sell send set seven several shall she short
  should show side since six small so some somebody someone something sometimes soon start still
  stop such sure take talk tell ten than that the their them then there these they thing things think
  this those though three through time times to today together tomorrow tonight too top towards try
  turn two under until up upon us use used usually very via visit wait walk want was way we week
  weekend weeks well went were what when where whether which while who whole whose why will with
  within without word words work would write year years yes yesterday yet you young your yours
  monday tuesday wednesday thursday friday saturday sunday january february march april june july
  august september october november december http https www com org`,
  `aber alle als also am an auch auf aus bei bin bis bitte da damit dann das dass dein dem den der des
  die dies diese dieser doch du durch ein eine einem einen einer eines er es etwas euch für gegen habe
  haben hat hier ich ihm ihn ihr ihre im immer in ins ist ja jede jeder jetzt kann kein keine können
  man mehr mein meine mich mir mit muss nach nicht nichts noch nur ob oder ohne schon sehr sein seine
  sich sie sind so über um und uns unser unter vom von vor war was weil wenn wer werden wie wieder wir
  wird wo zu zum zur heute morgen`,
  `alla allt att av bara blir bli de dem den denna det detta dig din du där efter eller en ett finns från
  får för ha han har hela henne hon här i igen in inte jag kan kom man med men mer mig min mina mot
  mycket måste ni någon något några när och om på sedan ska skall som så till under upp ut utan vad var
  vara vi vid vill är åt än över idag imorgon og af er ikke jeg det til hvad også`,
  `alors au aussi autre aux avec avoir bien ce cela ces cette chez comme dans de des donc du elle elles en
  encore est et être eux faire fait il ils je la le les leur lui ma mais me mes moi mon ne nos notre
  nous on ou où par pas peu plus pour pourquoi quand que quel qui sa sans se ses si son sont sous sur ta
  tes toi ton tous tout très tu un une vos votre vous`,
  `a al algo antes ao aos aqui as até cada com como con contra cual cuando da das de del depois desde do
  donde dos e el ela ele eles ella em en entre era es esa ese esta estar este esto está eu fue ha hace
  hacer hay isso isto já la las le lo los mais mas me mi mim minha mis muito muy más na nada nas nem no
  nos nossa nosso não o os otra otro ou para pela pelo pero por porque qual quando que quem qué se sem
  ser seu si sin sobre son su sua sus são también também te tem tiene todo todos tu tudo um uma un una
  uno você y ya yo`,
  `che chi ci come con cosa cui dal dalla dei del della delle di dove e è ed gli ha hanno ho i il io la le lei
  lo loro lui ma mi mia mio nel nella noi non o ogni per perché più poi quando quello questa questo sei
  si sono sul sulla ti tra tutti tutto un una uno vi voi aan als bij dan dat de die dit door een en er ge
  haar heb heeft hem het hij hoe ik in is je kan maar met mijn naar niet nog nu om onder ons ook op over
  te tot uit van veel voor waar was wat we wel wij worden ze zich zijn zo`,
  `a aby ale albo bardzo bez był była było być co czy dla do dziś gdy gdzie go i ich jak jako je jego jej
  jest jeszcze już kiedy kto która które który lub ma mam mi może mnie na nad nie niż o od on ona ono
  oraz po pod przed przez się są ta tak tam te tego tej ten to tu tylko tym w we wszystko z za ze że`,
  `а без бы был была были было быть в вас весь во вот все всё вы где да для до его ее её если есть ещё же
  за здесь и из или им их к как ко когда кто ли меня мне мой мы на над надо нам нас не него нет ни но
  ну о об он она они от по под при с сегодня со так также там то тоже только ты у уже что чтобы это
  этот эта эти я`,
  `ama bana ben bir biz bu bugün çok da daha de değil en gibi hem her için ile ise kadar ki mi mı ne o olan
  olarak sonra şu ve veya ya yok var`,
  `ei että hän he ja jo joka jos kanssa kuin kun me mikä minä mutta myös ne ole oli olla on se sen sinä
  tai tämä vain vielä`,
]

export const STOP_WORDS: ReadonlySet<string> = new Set(LISTS.flatMap((list) => list.split(/\s+/)))
