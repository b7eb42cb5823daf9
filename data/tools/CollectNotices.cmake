# cmake -DFOLDER=... -DVST3_SDK=... -P CollectNotices.cmake: copies the notices of the libraries that files/Legal/README.txt names from
# their Debian packages, with the common licences that they refer to.

set(notices
  AngelScript=angelscript-dev TinyXML-2=libtinyxml2-dev Xerces-C++=libxerces-c-dev cairo=libcairo2-dev
  Pango=libpango1.0-dev Fontconfig=libfontconfig-dev GLib=libglib2.0-dev libpng=libpng-dev GdkPixbuf=libgdk-pixbuf-2.0-dev
  libX11=libx11-dev libXext=libxext-dev libglvnd=libegl-dev DejaVu=fonts-dejavu-core)

file(MAKE_DIRECTORY ${FOLDER}/Licenses)
file(COPY_FILE ${VST3_SDK}/pluginterfaces/LICENSE.txt ${FOLDER}/VST3-SDK-interfaces.txt)
file(COPY_FILE ${VST3_SDK}/public.sdk/LICENSE.txt ${FOLDER}/VST3-SDK.txt)
file(COPY_FILE /usr/share/common-licenses/GPL-3 ${FOLDER}/Licenses/GPL-3.txt)

foreach(notice ${notices})
  string(REPLACE "=" ";" notice ${notice})
  list(GET notice 0 name)
  list(GET notice 1 package)
  set(source /usr/share/doc/${package}/copyright)
  # Small system images are made without these files. That is no reason not to build there.
  if(NOT EXISTS ${source})
    message(WARNING "${source} is missing. Don't give these bundles away: they lack the notice of ${name}.")
    continue()
  endif()
  file(READ ${source} text)
  file(WRITE ${FOLDER}/${name}.txt "${text}")
  string(REGEX MATCHALL "/usr/share/common-licenses/[A-Za-z0-9.-]*[A-Za-z0-9]" licenses "${text}")
  foreach(license ${licenses})
    cmake_path(GET license FILENAME licenseName)
    if(EXISTS ${license})
      file(COPY_FILE ${license} ${FOLDER}/Licenses/${licenseName}.txt)
    endif()
  endforeach()
endforeach()
